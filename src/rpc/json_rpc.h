#pragma once

#include <univalue.h>

#include <string>

// The JSON objects of every exchange: a request, a reply, and the error that stands in a reply.

enum class RPCErrorCode : int
{
    ParseError = -32700,     // the body is not JSON, or could not be processed
    InvalidRequest = -32600, // JSON, but no request
    MethodNotFound = -32601, // no such command, or not without a wallet
    InternalError = -32603,

    GeneralFailure = -1, // any other exception of a command, also its help text for wrong parameters
    RefusedInSafeMode = -2,
    WrongType = -3, // of a parameter; also amounts
    WalletFailure = -4,
    BadAddressOrKey = -5, // also unknown blocks and transactions
    InsufficientFunds = -6,
    OutOfMemory = -7,
    BadParameter = -8,
    NotConnected = -9,
    InInitialDownload = -10,
    BadAccountName = -11,
    KeypoolRanOut = -12,
    WalletLocked = -13,
    WrongPassphrase = -14,
    WrongEncryptionState = -15,
    EncryptionFailed = -16,
    AlreadyUnlocked = -17,
    DatabaseFailure = -20,
    DecodeFailed = -22,
    NodeAlreadyPresent = -23,
    NodeNotAdded = -24,
    TransactionError = -25,
    TransactionRejected = -26,
    AlreadyInChain = -27,
    InWarmup = -28,
    NodeNotConnected = -29,
};

// What a command throws when it fails: `throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Negative count");`.
UniValue BuildRpcErrorObject(RPCErrorCode code, const std::string& message);

// A value whose JSON is written already, or several for one list with commas between them. Long lists are written piece
// by piece: what goes into another UniValue is copied with all that it holds. Nobody can look inside before the whole
// is parsed again.
UniValue WrittenJson(const std::string& strJson);

// The objects as one line, with its line feed: the body of an HTTP message. A reply with an error has a null result.
std::string BuildRpcReplyText(const UniValue& result, const UniValue& error, const UniValue& id);
std::string BuildJsonRpcRequestText(const std::string& strMethod, const UniValue& params, const UniValue& id);

// The result of a command for people: a text as it stands, "" for null, and the JSON of everything else with its lines
// indented.
std::string FormatRpcResult(const UniValue& result);
