#include "wallet/wallet_notifier.h"

#include "foundation/options.h"
#include "foundation/shell_command.h"
#include "foundation/threads.h"

#include <boost/algorithm/string/replace.hpp>

CWalletNotifier::~CWalletNotifier()
{
    thread.interrupt();
    if (thread.joinable())
        thread.join();
}

void CWalletNotifier::Notify(const uint256& txid)
{
    if (GetArgString("-walletnotify", "").empty())
        return;
    const boost::lock_guard<boost::mutex> lock(mutex);
    queue.push_back(txid);
    if (!thread.joinable())
        thread = boost::thread([this] { Run(); });
    wakeup.notify_one();
}

void CWalletNotifier::Run()
{
    NameCurrentThread("varnex-wnotify");
    try {
        for (;;) {
            uint256 txid;
            {
                boost::unique_lock<boost::mutex> lock(mutex);
                wakeup.wait(lock, [this] { return !queue.empty(); });
                txid = queue.front();
                queue.pop_front();
            }
            std::string strCommand = GetArgString("-walletnotify", "");
            boost::replace_all(strCommand, "%s", txid.ToHex());
            runCommand(strCommand);
        }
    } catch (const boost::thread_interrupted&) {
    }
}
