/*
 * Runs the start as a table of stages, in which the node's own functions alternate with questions
 * to its layers. AppInit2 walks through the table until a stage returns false or a shutdown is
 * requested. StartNode wraps it for programs and turns exceptions into a report and a false.
 */
#include "node/start_up.h"

#include "foundation/exception_report.h"
#include "foundation/shutdown.h"
#include "foundation/translate.h"
#include "node/node_context.h"
#include "node/reports.h"
#include "node/stages.h"

#include <boost/thread/exceptions.hpp>

#include <algorithm>
#include <exception>
#include <string>

namespace {

using Stage = bool (*)(CNodeContext& node);

// Makes a plain function out of a layer's member, so that it fits into the table beside the
// others. The first layer that returns false ends the stage, and the later ones are not asked.
template<bool (CNodeLayer::*step)(CNodeContext&)>
bool AskLayers(CNodeContext& node)
{
    return std::ranges::all_of(node.layers, [&](const auto& layer) { return (layer.get()->*step)(node); });
}

// The order is part of the contract: options are settled before anything is opened, the log is
// touched only under the directory lock, and peers come after the chain. A new stage belongs
// behind all that it relies on.
constexpr Stage kStages[] = {
    ReadLogOptions,
    DeriveOptions,
    CheckOptions,
    AskLayers<&CNodeLayer::CheckOptions>,
    ApplySettings,

    CheckSanity,
    LockDataDirectory,
    BeginLog,
    AskLayers<&CNodeLayer::BeforeThreads>,
    StartScheduler,
    StartRpcServer,

    AskLayers<&CNodeLayer::BeforeChain>,
    SetUpNetwork,
    DeleteChainToResync,
    LoadBlockChain,
    AskLayers<&CNodeLayer::AfterChain>,
    StartNotifications,
    StartChain,

    AskLayers<&CNodeLayer::BeforeNetwork>,
    StartNetwork,
    AskLayers<&CNodeLayer::AfterNetwork>,
    EndWarmup,
};

bool ReportException(const std::exception* pException)
{
    ReportExceptionContinue(pException, "AppInit()");
    // Null stands for something thrown that is no std::exception and has no text.
    const std::string strReason = pException ? std::string("\n\n") + pException->what() : "";
    return ReportInitError(
        TranslateText("A fatal error occurred. Varnex can no longer continue safely and will quit.") + strReason);
}

} // namespace

bool AppInit2(CNodeContext& node)
{
    return std::ranges::all_of(kStages, [&](Stage stage) { return !IsShutdownRequested() && stage(node); });
}

bool StartNode(CNodeContext& node)
{
    try {
        // An interruption is the way to stop a long start, not a failure. Its class does not
        // derive from std::exception, so without its own handler the last one would report it as a
        // fatal error.
        return AppInit2(node);
    } catch (const boost::thread_interrupted&) {
        return false;
    } catch (const std::exception& e) {
        return ReportException(&e);
    } catch (...) {
        return ReportException(nullptr);
    }
}
