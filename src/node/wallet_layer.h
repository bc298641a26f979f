#pragma once

#include "node/layer.h"
#include "wallet/database_environment.h"

#include <boost/signals2/connection.hpp>

#include <memory>
#include <string>

class CWallet;

// The wallet in the life of the node, and the making of blocks with it. Nothing of it with "-disablewallet".
class CWalletLayer : public CNodeLayer
{
public:
    ~CWalletLayer() override;

    std::vector<CNodeOption> Options() const override;

    bool BeforeChain(CNodeContext& node) override;
    bool AfterChain(CNodeContext& node) override;
    bool BeforeNetwork(CNodeContext& node) override;
    bool AfterNetwork(CNodeContext& node) override;
    void OnReady(CNodeContext& node) override;
    void Save(CNodeContext& node) override;
    void Close(CNodeContext& node) override;

private:
    bool Load(CNodeContext& node, bool& fFirstRun);
    bool Upgrade(bool fFirstRun);
    bool GiveFirstAddress();
    void CatchUp();

    std::string strFile;
    std::unique_ptr<CWalletDBEnvironment> environment; // null without a wallet
    std::shared_ptr<CWallet> wallet;                   // the chain's signals know it too
    boost::signals2::scoped_connection peerHasLeft;
};
