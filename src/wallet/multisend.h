#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

class CWallet;
struct COutput;

// Whom MultiSend pays, and from what.
struct CMultiSendSettings
{
    std::vector<std::pair<std::string, int>> vEntries; // address and percentage
    std::vector<std::string> vDisabled;                // our addresses whose rewards stay where they are
    bool fOnStake = false;
    bool fOnMasternodeReward = false;
    int nLastHeight = 0; // of the chain, when it has sent something

    bool IsOn() const { return fOnStake || fOnMasternodeReward; }
};

// The part of a wallet that shares its rewards among addresses, as soon as they can be spent.
//
// It takes cs_wallet, and cs_main before it to send.
class CMultiSend
{
public:
    using Entries = decltype(CMultiSendSettings::vEntries);

    explicit CMultiSend(CWallet& walletIn) : wallet(walletIn) {}

    // What a list gives away of a reward. More than 100 would come out of the user's other money: then it sends
    // nothing.
    static int64_t SumOfPercents(const Entries& vEntries);

    CMultiSendSettings GetSettings() const;

    // In memory and in the file, or with false in neither.
    bool ReplaceEntries(Entries vEntries);
    bool EnableAllAddresses();

    // Hold at once. With false the file lacks it: after the next start it is as before.
    bool Switch(bool fOnStake, bool fOnMasternodeReward);
    bool DisableAddress(const std::string& strAddress);

    // Shares the rewards that can be spent from this block on. False when it is too early or too late for that, or
    // when something has failed.
    bool Send();

    // Whether it has sent something since somebody asked last, who then tells the user what that payment is.
    bool TakeSent();

private:
    friend class CWalletLoader; // from the file

    bool SendFrom(const COutput& output, bool fMasternodeReward);
    bool WriteSwitches() const;

    CWallet& wallet;
    CMultiSendSettings settings;
    bool fHasSent = false;
};
