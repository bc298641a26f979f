#include "wallet/wallet_notifier.h"

#include "foundation/options.h"
#include "foundation/shell_command.h"
#include "foundation/threads.h"

#include <boost/algorithm/string/replace.hpp>

CWalletNotifier::~CWalletNotifier()
{
    constexpr boost::chrono::seconds kPatience(5);
    {
        const boost::lock_guard<boost::mutex> lock(queue->mutex);
        queue->fComplete = true;
    }
    queue->wakeup.notify_one();
    if (thread.joinable() && !thread.try_join_for(kPatience)) {
        thread.interrupt();
        thread.detach();
    }
}

void CWalletNotifier::Notify(const uint256& txid)
{
    if (GetArgString("-walletnotify", "").empty())
        return;
    const boost::lock_guard<boost::mutex> lock(queue->mutex);
    queue->txids.push_back(txid);
    if (!thread.joinable())
        thread = boost::thread([shared = queue] { Run(*shared); });
    queue->wakeup.notify_one();
}

void CWalletNotifier::Run(CQueue& queue)
{
    NameCurrentThread("varnex-wnotify");
    try {
        for (;;) {
            boost::this_thread::interruption_point(); // also when much waits
            uint256 txid;
            {
                boost::unique_lock<boost::mutex> lock(queue.mutex);
                queue.wakeup.wait(lock, [&queue] { return !queue.txids.empty() || queue.fComplete; });
                if (queue.txids.empty())
                    return;
                txid = queue.txids.front();
                queue.txids.pop_front();
            }
            std::string strCommand = GetArgString("-walletnotify", "");
            boost::replace_all(strCommand, "%s", txid.ToHex());
            runCommand(strCommand);
        }
    } catch (const boost::thread_interrupted&) {
    }
}
