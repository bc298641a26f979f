/*
 * Reads and writes the HTTP messages of the RPC exchange. The readers must be called in the order
 * of a message, start line, headers, body: each goes on where the stream stands, and the body's
 * length comes from the header map. The builders only return text, and sending it is up to the
 * caller. Error replies announce no further request on the connection, while other replies let the
 * caller choose.
 */
#include "rpc/http.h"

#include "foundation/clock.h"
#include "foundation/format.h"
#include "foundation/text.h"
#include "foundation/version.h"
#include "rpc/stream.h"

#include <algorithm>
#include <string_view>
#include <vector>

namespace {

// Every single blank separates, so two of them have an empty word between them.
std::vector<std::string> SplitAtBlanks(const std::string& line)
{
    // Begins with one empty word, so that back() exists from the start. "GET  /" with two blanks
    // gives "GET", "" and "/"; an empty line gives one empty word.
    std::vector<std::string> words(1);
    for (const char c : line) {
        if (c == ' ')
            words.emplace_back();
        else
            words.back() += c;
    }
    return words;
}

int MinorVersion(const std::string& text)
{
    constexpr std::string_view prefix = "HTTP/1.";
    const size_t nPrefix = text.find(prefix);
    // "HTTP/1.1" leaves "1" for ToInt. A text without the prefix, such as "HTTP/2", counts as 0
    // and so gets no keep-alive unless the client asks for it.
    return nPrefix == std::string::npos ? 0 : ToInt(text.substr(nPrefix + prefix.size()));
}

std::string Trimmed(std::string_view text)
{
    while (!text.empty() && IsSpace(text.front()))
        text.remove_prefix(1);
    while (!text.empty() && IsSpace(text.back()))
        text.remove_suffix(1);
    return std::string(text);
}

std::string LowerCase(std::string text)
{
    // Changes ASCII letters only, whatever the locale, so that lookups such as "content-length"
    // find a header however the client wrote it.
    for (char& c : text)
        if (c >= 'A' && c <= 'Z')
            c += 'a' - 'A';
    return text;
}

std::string ServerName()
{
    return "varnex-json-rpc/" + FormatClientVersion();
}

std::string CurrentDate()
{
    return FormatDateTime("%a, %d %b %Y %H:%M:%S +0000", GetTime());
}

std::string BuildPasswordChallenge()
{
    const std::string page = "<!DOCTYPE HTML PUBLIC \"-//W3C//DTD HTML 4.01 Transitional//EN\"\r\n"
                             "\"http://www.w3.org/TR/1999/REC-html401-19991224/loose.dtd\">\r\n"
                             "<HTML>\r\n"
                             "<HEAD>\r\n"
                             "<TITLE>Error</TITLE>\r\n"
                             "<META HTTP-EQUIV='Content-Type' CONTENT='text/html; charset=ISO-8859-1'>\r\n"
                             "</HEAD>\r\n"
                             "<BODY><H1>401 Unauthorized.</H1></BODY>\r\n"
                             "</HTML>\r\n";
    // The length is taken from the page itself, so the two agree when its text changes.
    return FormatString("HTTP/1.0 401 Authorization Required\r\n"
                        "Date: %s\r\n"
                        "Server: %s\r\n"
                        "WWW-Authenticate: Basic realm=\"jsonrpc\"\r\n"
                        "Content-Type: text/html\r\n"
                        "Content-Length: %u\r\n"
                        "\r\n"
                        "%s",
                        CurrentDate(), ServerName(), page.size(), page);
}

} // namespace

bool ReadHttpRequestLine(CRpcStream& stream, int& nProto, std::string& strMethod, std::string& strUri)
{
    std::string line;
    if (!stream.ReadLine(line))
        return false;
    const std::vector<std::string> words = SplitAtBlanks(line);
    // The count comes first because the other tests read words[0] and words[1]. With two blanks
    // after the method the second word is empty and the line is refused. The output parameters are
    // set only after all tests have passed.
    if (words.size() < 2 || (words[0] != "GET" && words[0] != "POST") || !words[1].starts_with('/'))
        return false;
    strMethod = words[0];
    strUri = words[1];
    nProto = words.size() > 2 ? MinorVersion(words[2]) : 0;
    return true;
}

int ReadHttpStatusLine(CRpcStream& stream)
{
    std::string line;
    if (!stream.ReadLine(line))
        return 500;
    const std::vector<std::string> words = SplitAtBlanks(line);
    // "HTTP/1.1 200 OK" gives 200; the words after the code are not looked at.
    return words.size() < 2 ? 500 : ToInt(words[1]);
}

bool ReadHttpHeaders(CRpcStream& stream, HttpHeaderMap& headers)
{
    headers.clear();
    std::string line;
    // Runs from 0 to 100, which makes 101 lines: 100 headers and the empty line after them. Lines
    // without a colon count too, although they are skipped.
    for (size_t nLines = 0; nLines <= MAX_HTTP_HEADERS; ++nLines) {
        if (!stream.ReadLine(line))
            return false;
        // A lone carriage return is the empty line as well, in case the stream leaves it in.
        if (line.empty() || line == "\r")
            return true;
        // The first colon separates, so "Host: node:80" becomes "host" with the value "node:80".
        const size_t nColon = line.find(':');
        if (nColon != std::string::npos)
            headers[LowerCase(Trimmed(line.substr(0, nColon)))] = Trimmed(line.substr(nColon + 1));
    }
    return false;
}

bool ReadHttpBody(CRpcStream& stream, const HttpHeaderMap& headers, size_t nMaxSize, std::string& body)
{
    body.clear();
    const auto length = headers.find("content-length");
    // Without the header the body is empty, and that is a success.
    const int64_t nLength = length == headers.end() ? 0 : ToInt64(length->second);
    // The sign is tested before the cast, which would turn -1 into 2^64 - 1. The limit is tested
    // before ReadBytes, so a body announced as too long is not read at all.
    if (nLength >= 0 && static_cast<uint64_t>(nLength) <= nMaxSize && stream.ReadBytes(body, nLength))
        return true;
    // A read that broke off may have left a part of the body behind.
    body.clear();
    return false;
}

bool HttpKeepAliveWanted(const HttpHeaderMap& headers, int nProto)
{
    const auto connection = headers.find("connection");
    if (connection != headers.end() && connection->second == "close")
        return false;
    // Minor version 1 stays open unless the client said "close"; version 0 stays open only when it
    // said "keep-alive".
    return nProto >= 1 || (connection != headers.end() && connection->second == "keep-alive");
}

const char* HttpStatusText(int nStatus)
{
    switch (nStatus) {
    case 200:
        return "OK";
    case 400:
        return "Bad Request";
    case 403:
        return "Forbidden";
    case 404:
        return "Not Found";
    case 500:
        return "Internal Server Error";
    // 401 ends up here too; BuildHttpErrorReply gives it a page of its own and does not ask for
    // its text.
    default:
        return "";
    }
}

std::string BuildHttpReply(int nStatus, bool fKeepAlive, size_t nContentLength, const std::string& contentType)
{
    // The caller vouches for nContentLength. If it differs from the body that follows, a client on
    // a kept connection looks for the next reply at the wrong byte.
    return FormatString("HTTP/1.1 %d %s\r\n"
                        "Date: %s\r\n"
                        "Connection: %s\r\n"
                        "Content-Length: %u\r\n"
                        "Content-Type: %s\r\n"
                        "Server: %s\r\n"
                        "\r\n",
                        nStatus, HttpStatusText(nStatus), CurrentDate(), fKeepAlive ? "keep-alive" : "close",
                        nContentLength, contentType, ServerName());
}

std::string BuildHttpFullReply(int nStatus, const std::string& body, bool fKeepAlive, const std::string& contentType)
{
    return BuildHttpReply(nStatus, fKeepAlive, body.size(), contentType) + body;
}

std::string BuildHttpErrorReply(int nStatus)
{
    return nStatus == 401 ? BuildPasswordChallenge()
                          : BuildHttpFullReply(nStatus, HttpStatusText(nStatus), false, "text/plain");
}

std::string BuildHttpPostRequest(const std::string& body, const HttpHeaderMap& extraHeaders)
{
    // Asks the server to close after the reply: each request built here is meant for a connection
    // of its own. The length counts bytes, not characters.
    std::string request = "POST / HTTP/1.1\r\n"
                          "User-Agent: " +
                          ServerName() +
                          "\r\n"
                          "Host: 127.0.0.1\r\n"
                          "Content-Type: application/json\r\n"
                          "Content-Length: " +
                          std::to_string(body.size()) +
                          "\r\n"
                          "Connection: close\r\n"
                          "Accept: application/json\r\n";
    for (const auto& [name, value] : extraHeaders)
        request += name + ": " + value + "\r\n";
    return request + "\r\n" + body;
}
