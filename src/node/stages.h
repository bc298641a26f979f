#pragma once

struct CNodeContext;

// The stages of the start, one function for each, in their order. True to go on. Stages that stop the start have told
// the user why, unless a stop was asked for.

// Options. Nothing is open yet.
bool ReadLogOptions(CNodeContext& node);
bool DeriveOptions(CNodeContext& node); // from others, where the user left them open
bool CheckOptions(CNodeContext& node);
bool ApplySettings(CNodeContext& node);

// The process and its data directory.
bool CheckSanity(CNodeContext& node);
bool LockDataDirectory(CNodeContext& node);
bool BeginLog(CNodeContext& node);
bool StartScheduler(CNodeContext& node);
bool StartRpcServer(CNodeContext& node); // which answers with what start-up is doing
bool SetUpNetwork(CNodeContext& node);   // nobody connects yet

// The chain.
bool DeleteChainToResync(CNodeContext& node); // "-resync"
bool LoadBlockChain(CNodeContext& node);
bool StartNotifications(CNodeContext& node); // for programs of the user
bool StartChain(CNodeContext& node);

// The node among others.
bool StartNetwork(CNodeContext& node);
bool EndWarmup(CNodeContext& node);
