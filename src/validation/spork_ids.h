#pragma once

#include <cstdint>

// The network's switches, called sporks. Most values are times: the switch is on once the clock has passed it.
enum SporkId : int32_t
{
    SPORK_2_QUICKTX = 10001,
    SPORK_3_QUICKTX_BLOCK_FILTERING = 10002,
    SPORK_5_MAX_VALUE = 10004, // the most whole coins that an instant lock may hold
    SPORK_7_MASTERNODE_SCANNING = 10006,
    SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT = 10007,
    SPORK_9_MASTERNODE_BUDGET_ENFORCEMENT = 10008,
    SPORK_10_MASTERNODE_PAY_UPDATED_NODES = 10009,
    SPORK_11_RESET_BUDGET = 10010,
    SPORK_12_RECONSIDER_BLOCKS = 10011, // how many of the newest blocks all nodes judge anew
    SPORK_13_ENABLE_SUPERBLOCKS = 10012,
    SPORK_14_NEW_PROTOCOL_ENFORCEMENT = 10013,
};
