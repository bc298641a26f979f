"""The secrets of test_keys.h as the programs take them on the test and regression-test networks.

Everybody knows them: they protect nothing.
"""

ALERT_SECRET = "H7x1hvYChZpbc3rWMzgHkgL3y2bpaRjgQC2UM5fdagsrGPVwXT6R"
SPORK_SECRET = "H5hxXTJLEktJ3njhCQv4UJh8RhwX7Vdbm6oUwFwSt8w94Afk132J"
# Of the owner of all coins in the blocks that make_blocks makes.
MINER_SECRET = "Gyrm4AwBZsCjBSBt387NVGZYLFawwsr1iUemSiu55jfAvJWBSmt2"
