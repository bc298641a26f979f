#pragma once

#include "mining/staking_wallet.h"

#include <utility>
#include <vector>

class CWallet;

// Lets the miner stake with a wallet. The wallet outlives it.
class CWalletStaker : public CStakingWallet
{
public:
    explicit CWalletStaker(CWallet& walletIn) : wallet(walletIn) {}

    std::unique_ptr<CMinerKey> NewMinerKey() override;
    bool IsLocked() const override;
    CAmount GetBalance() const override;
    CAmount GetReserveBalance() const override;
    bool MintableCoins() const override;
    uint32_t GetStakeHashInterval() const override;
    std::optional<CStake> FindStake(const CBlockIndex& indexPrev, uint32_t nBits, uint32_t nTime) override;
    std::shared_ptr<const COutPoint> MakeCoinStake(const CStake& stake, CAmount nReward,
                                                   const std::function<void(CMutableTransaction&)>& addPayees,
                                                   CMutableTransaction& tx) override;
    bool SignBlock(CBlock& block) override;
    void NoteOwnBlock(const CBlock& block) override;

private:
    // For who holds cs_main and cs_wallet.
    void RefreshCandidates();
    bool BuildCoinStake(const CStake& stake, CAmount nReward,
                        const std::function<void(CMutableTransaction&)>& addPayees, CMutableTransaction& tx) const;

    CWallet& wallet;
    // Of the staking thread alone: coins that were old enough when it last looked.
    std::vector<CStakedOutput> vCandidates;
    int64_t nCandidatesTime = 0;                             // 0 to look again
    std::vector<std::pair<COutPoint, uint32_t>> vLastStakes; // coins and times of the blocks that it has sent out
};
