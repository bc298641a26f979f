#pragma once

#include "foundation/amount.h"
#include "script/pubkey.h"
#include "staking/stake_kernel.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>

class CBlock;
struct CMutableTransaction;

// The key that mined blocks pay to. It goes back to its wallet unless a block has kept it.
class CMinerKey
{
public:
    virtual ~CMinerKey() = default;

    // The same key until it is kept or returned. False when the wallet has none.
    virtual bool Reserve(CPubKey& pubkey) = 0;
    virtual bool Keep() = 0;
    virtual void Return() = 0;
};

// What mining and staking need of a wallet. Any thread may call; functions take the wallet's locks, and cs_main before
// them, for themselves.
class CStakingWallet
{
public:
    virtual ~CStakingWallet() = default;

    virtual std::unique_ptr<CMinerKey> NewMinerKey() = 0;

    virtual bool IsLocked() const = 0;
    virtual CAmount GetBalance() const = 0;
    virtual CAmount GetReserveBalance() const = 0;     // what must not be staked
    virtual bool MintableCoins() const = 0;            // whether any coin is old enough
    virtual uint32_t GetStakeHashInterval() const = 0; // the least seconds between two searches after the same block

    struct CStake
    {
        CStakedOutput kernel;
        uint32_t nTime; // of the block
    };
    // A coin that may stake the block after `indexPrev`. Hashes for long: the caller holds no lock.
    virtual std::optional<CStake> FindStake(const CBlockIndex& indexPrev, uint32_t nBits, uint32_t nTime) = 0;

    // Spends the coin to itself with the reward, and signs that. `addPayees` adds whom the block must pay as well.
    // Null when the coin is gone. As long as the result lives, the wallet's payments leave the coin alone.
    virtual std::shared_ptr<const COutPoint> MakeCoinStake(const CStake& stake, CAmount nReward,
                                                           const std::function<void(CMutableTransaction&)>& addPayees,
                                                           CMutableTransaction& tx) = 0;
    virtual bool SignBlock(CBlock& block) = 0;
    // A block of ours is about to be sent out.
    virtual void NoteOwnBlock(const CBlock& block) = 0;
};
