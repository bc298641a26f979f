#pragma once

#include "foundation/secure_memory.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Bytes as text and back: hex, Base64 and Base32. Decoders never throw; they return what they read
// until the text ended or went wrong. Texts end at their first NUL.

// 0 to 15 for a hex digit of either case, else -1.
signed char HexDigitValue(char c);

// True for an even, non-zero number of hex digits and nothing else.
bool IsHexString(std::string_view text);

// Two digits a byte, with white space allowed between bytes. Stops at the first other character: callers
// that must refuse bad input ask IsHexString first.
std::vector<unsigned char> ParseHexBytes(std::string_view text);

// Lower case, two digits a byte; with `fSpaces` one blank between bytes.
std::string HexEncode(std::span<const unsigned char> bytes, bool fSpaces = false);
std::string HexEncode(const unsigned char* begin, const unsigned char* end, bool fSpaces = false);

// Base64 and Base32 with "=" padding. `pInvalid`, when given, tells whether the text was malformed; the
// bytes before the fault are returned all the same.
std::string EncodeBase64Text(std::span<const unsigned char> bytes);
std::string EncodeBase64Text(std::string_view text);
std::vector<unsigned char> DecodeBase64Text(const char* text, bool* pInvalid = nullptr);
std::string DecodeBase64Text(const std::string& text);

std::string EncodeBase32Text(std::span<const unsigned char> bytes);
std::string EncodeBase32Text(std::string_view text);
std::vector<unsigned char> DecodeBase32Text(const char* text, bool* pInvalid = nullptr);
std::string DecodeBase32Text(const std::string& text);

// Base64 of secrets, which stay in locked memory throughout. Decoding throws std::runtime_error when the
// length is not a multiple of 4 or the text is malformed.
SecureString EncodeBase64SecureText(const SecureString& text);
SecureString DecodeBase64SecureText(const SecureString& text);
