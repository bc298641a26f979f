#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <string>

class CRpcStream;

// The small part of HTTP/1.1 that the RPC server and its clients speak.

// Names in lower case, values without the white space around them. The last of several headers with one name counts.
using HttpHeaderMap = std::map<std::string, std::string>;

inline constexpr size_t MAX_HTTP_HEADERS = 100;

// False when no such line came. `nProto` is the minor version; 0 when the client tells none.
bool ReadHttpRequestLine(CRpcStream& stream, int& nProto, std::string& strMethod, std::string& strUri);
// The status code; 500 when no such line came.
int ReadHttpStatusLine(CRpcStream& stream);

// Up to and including the empty line. False when that did not come, or after too many headers.
bool ReadHttpHeaders(CRpcStream& stream, HttpHeaderMap& headers);
// As long as the headers say. False, with an empty body, when that is more than `nMaxSize` or not all of it came.
bool ReadHttpBody(CRpcStream& stream, const HttpHeaderMap& headers, size_t nMaxSize, std::string& body);

// Whether the client wants to send another request on the connection.
bool HttpKeepAliveWanted(const HttpHeaderMap& headers, int nProto);

// "" for a status that has no text here.
const char* HttpStatusText(int nStatus);

// The head of a reply with its empty line.
std::string BuildHttpReply(int nStatus, bool fKeepAlive, size_t nContentLength, const std::string& contentType);
std::string BuildHttpFullReply(int nStatus, const std::string& body, bool fKeepAlive, const std::string& contentType);
// The status in words, after which the connection ends. 401 asks for a password.
std::string BuildHttpErrorReply(int nStatus);

std::string BuildHttpPostRequest(const std::string& body, const HttpHeaderMap& extraHeaders);
