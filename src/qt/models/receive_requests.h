#pragma once

#include <cstdint>
#include <string>
#include <vector>

class CWallet;

// Payments that the user has asked for. The wallet's file keeps each as bytes, with the address that is to be paid.
// These take cs_wallet.

struct CStoredRequest
{
    int64_t id; // unique in the wallet; 0 when the file does not tell
    std::string bytes;
};
std::vector<CStoredRequest> ListReceiveRequests(const CWallet& wallet);

// False when the file cannot be written, or there is no such address or request.
bool StoreReceiveRequest(CWallet& wallet, const std::string& strAddress, int64_t id, const std::string& bytes);
bool EraseReceiveRequest(CWallet& wallet, const std::string& strAddress, int64_t id);
