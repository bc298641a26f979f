#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

class CWalletDB;
class CWalletDBEnvironment;

// The one way on which the wallet's file changes.
class CWalletWriter
{
public:
    // The environment outlives it. Without one there is no file, and every change succeeds.
    CWalletWriter(CWalletDBEnvironment* pEnvironmentIn, std::string strFileIn);
    ~CWalletWriter();

    CWalletDBEnvironment* const pEnvironment;
    const std::string strFile;

    // With whatever handle is open.
    bool WriteRecord(const std::function<bool(CWalletDB&)>& write);
    // The same for several records: all of them, or with false none.
    bool WriteTogether(const std::function<bool(CWalletDB&)>& write);
    // Into a new file, which holds nothing that was erased, and no record whose key begins so.
    bool RewriteFile(std::string_view skipPrefix = {});

    // Every handle on the file that closes takes its time. As long as this lives, all changes of the wallet share one:
    // what they promise holds once it has closed well. The caller holds cs_wallet.
    class CSharedHandle
    {
    public:
        explicit CSharedHandle(CWalletWriter& writerIn);
        ~CSharedHandle() { Close(); }
        CSharedHandle(const CSharedHandle&) = delete;
        CSharedHandle& operator=(const CSharedHandle&) = delete;

        // False when a power cut could still undo some of the changes. One within another leaves that to the outer one.
        bool Close();

    private:
        CWalletWriter& writer;
        bool fOwner = false;
    };

private:
    std::unique_ptr<CWalletDB> pwalletdbShared;
};
