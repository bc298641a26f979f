"""Conversations with a node, as texts:

    > getblockhash 0
    "$block0"

    > getblockhash -1
    error -8: Block height out of range

A command is followed by its parameters in JSON, one after the other, and then by what the node must answer to the
letter. "..." stands for any text, and "$name" for a value that the test knows.
"""

import json
import re
import string

from support.nodes import RpcError


def split_values(text):
    """The JSON values of a text, as texts."""
    while text:
        _, end = json.JSONDecoder().raw_decode(text)
        yield text[:end]
        text = text[end:].lstrip()


def answer_to(rpc, call):
    method, _, parameters = call.partition(" ")
    try:
        return rpc.call_for_text(method, *split_values(parameters))
    except RpcError as error:
        return f"error {error.code}: {error}"


def is_as_written(answer, wanted):
    pattern = ".*".join(map(re.escape, wanted.split("...")))
    return re.fullmatch(pattern, answer, re.DOTALL) is not None


def check_transcript(test, rpc, path, values):
    text = string.Template(path.read_text()).substitute(values)
    for exchange in re.split(r"\n\n(?=> )", text.strip()):
        call, _, wanted = exchange.removeprefix("> ").partition("\n")
        answer = answer_to(rpc, call)
        if not is_as_written(answer, wanted):
            with test.subTest(path.name, call=call):
                test.assertEqual(answer, wanted)
