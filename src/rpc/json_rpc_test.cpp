/*
 * Compares the written objects character by character, so the order of the members, the missing
 * blanks and the final line feed all count.
 */
#include "rpc/json_rpc.h"

#include <gtest/gtest.h>

namespace {

TEST(JsonRpc, WritesOneLineWithItsMembersInOrder)
{
    const UniValue error = BuildRpcErrorObject(RPCErrorCode::InWarmup, "Loading...");
    EXPECT_EQ(error.write(), R"({"code":-28,"message":"Loading..."})");
    EXPECT_EQ(BuildRpcReplyText("done", NullUniValue, 7), "{\"result\":\"done\",\"error\":null,\"id\":7}\n");
    // The result "dropped" must not show up, because an error came with it.
    EXPECT_EQ(BuildRpcReplyText("dropped", error, "x"),
              "{\"result\":null,\"error\":{\"code\":-28,\"message\":\"Loading...\"},\"id\":\"x\"}\n");
    EXPECT_EQ(BuildJsonRpcRequestText("getinfo", UniValue::VARR, 1),
              "{\"method\":\"getinfo\",\"params\":[],\"id\":1}\n");
}

} // namespace
