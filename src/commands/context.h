#pragma once

#include "commands/wallet_host.h"
#include "mining/block_template.h"

#include <cstdint>
#include <memory>

class CActiveMasternode;
class CBudgetManager;
class CChainState;
class CCommunityVoteManager;
class CMasternodeConfigList;
class CMasternodeMan;
class CMasternodePayments;
class CMasternodeStarter;
class CMasternodeSync;
class CMiner;
class CPeerMessages;
class CPeerNetwork;
class CSporkManager;

// The block that miners outside of this program work on.
struct CCachedTemplate
{
    std::shared_ptr<const CBlockCandidate> candidate; // null before the first one, and after a failure
    const CBlockIndex* pindexPrev = nullptr;
    int64_t nTime = 0;         // when it was made, seconds since 1970
    uint32_t nPoolUpdates = 0; // CTxMemPool::GetUpdateCount then
};

// What the node knows of masternodes. Each has a lock of its own.
struct CMasternodeContext
{
    CSporkManager& sporks;
    CMasternodeMan& list;
    CMasternodePayments& payments;
    CMasternodeSync& sync;
    const CMasternodeConfigList& config;
    CMasternodeStarter& starter;
    CActiveMasternode& local;
};

// What the community asks for and decides.
struct CGovernanceContext
{
    CBudgetManager& budgets;
    CCommunityVoteManager& community;
};

// The node that commands ask and steer.
struct CCommandContext
{
    CChainState& chain;
    CPeerNetwork& network;
    CPeerMessages& messages;
    CMiner& miner;
    CWalletHost& wallet;
    CMasternodeContext* masternodes = nullptr; // see Masternodes
    CGovernanceContext* governance = nullptr;  // see Governance
    CCachedTemplate blockTemplate GUARDED_BY(cs_main) = {};
};

// Throws the error object that says so while there is no node.
CCommandContext& Node();
CMasternodeContext& Masternodes();
CGovernanceContext& Governance();

// Start-up names the node before commands run, and takes it back (null) after the last one.
void SetCommandContext(CCommandContext* pContext);
