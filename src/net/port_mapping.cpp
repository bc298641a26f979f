/*
 * Keeps a port open at a UPnP gateway for as long as its thread runs. The thread looks for a
 * connected gateway within a time limit, asks it for the outer address if wanted, and then maps
 * the listen port again and again. An interruption ends that loop and removes the mapping.
 * Switching on or off first interrupts and joins the old thread, so two of them never work on the
 * mapping at once.
 */
#include "net/port_mapping.h"

#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/text.h"
#include "foundation/threads.h"
#include "foundation/version.h"
#include "net/settings.h"
#include "sockets/timed_answer.h"

#include <miniupnpc/miniupnpc.h>
#include <miniupnpc/upnpcommands.h>
#include <miniupnpc/upnperrors.h>

#include <array>
#include <memory>
#include <string>

namespace {

constexpr int kDiscoveryMs = 2000;
// Longer than the discovery, because the devices found are then asked one after another for their
// descriptions.
constexpr int64_t kGatewayLimitMs = 30000;
constexpr int64_t kRenewalMs = 20 * 60 * 1000;

// A gateway that is connected to the Internet.
class CGateway
{
public:
    // Null when there is none. Takes some seconds.
    static std::shared_ptr<CGateway> Find()
    {
        int nError = 0;
        // The list is freed on leaving, whether a gateway was chosen or not.
        const std::unique_ptr<UPNPDev, decltype(&freeUPNPDevlist)> devices(
            upnpDiscover(kDiscoveryMs, nullptr, nullptr, UPNP_LOCAL_PORT_ANY, 0, 2, &nError), freeUPNPDevlist);
        const auto gateway = std::make_shared<CGateway>();
        return gateway->ChooseFrom(devices.get()) ? gateway : nullptr;
    }

    CGateway() = default;
    // A copy would free the same URLs a second time.
    CGateway(const CGateway&) = delete;
    CGateway& operator=(const CGateway&) = delete;
    ~CGateway() { FreeUPNPUrls(&urls); }

    void LearnAddress(CLocalAddresses& local) const
    {
        // Starts as zeros, so success without an address shows as an empty string below.
        std::array<char, 40> address{};
        const int nResult = UPNP_GetExternalIPAddress(urls.controlURL, data.first.servicetype, address.data());
        if (nResult != UPNPCOMMAND_SUCCESS) {
            LogFormat("UPnP: GetExternalIPAddress() returned %d\n", nResult);
        } else if (address[0] == 0) {
            LogFormat("UPnP: GetExternalIPAddress failed.\n");
        } else {
            LogFormat("UPnP: ExternalIPAddress = %s\n", SanitizeText(address.data()));
            local.AddLocalOnListenPort(CNetworkAddress(address.data()), LOCAL_PORT_MAPPED);
        }
    }

    void Map(const std::string& strPort) const
    {
        const std::string strDescription = "Varnex " + FormatClientVersion();
        // The outer and the inner port are the same. The "0" asks for a mapping without an end,
        // and the renewal brings it back if the gateway has lost it.
        const int nResult =
            UPNP_AddPortMapping(urls.controlURL, data.first.servicetype, strPort.c_str(), strPort.c_str(),
                                lanAddress.data(), strDescription.c_str(), "TCP", nullptr, "0");
        if (nResult != UPNPCOMMAND_SUCCESS)
            LogFormat("AddPortMapping(%s, %s, %s) failed with code %d (%s)\n", strPort, strPort, lanAddress.data(),
                      nResult, strupnperror(nResult));
        else
            LogFormat("UPnP Port Mapping successful.\n");
    }

    void Unmap(const std::string& strPort) const
    {
        const int nResult =
            UPNP_DeletePortMapping(urls.controlURL, data.first.servicetype, strPort.c_str(), "TCP", nullptr);
        LogFormat("UPNP_DeletePortMapping() returned : %d\n", nResult);
    }

private:
    // False when none of the devices is a gateway that is connected.
    bool ChooseFrom(UPNPDev* devices)
    {
        // Other positive answers stand for devices that were found but are not a connected
        // gateway.
        constexpr int nConnected = 1;
        const int nLength = static_cast<int>(lanAddress.size());
#if MINIUPNPC_API_VERSION < 18
        return UPNP_GetValidIGD(devices, &urls, &data, lanAddress.data(), nLength) == nConnected;
#else // which could also tell the gateway's own address
        return UPNP_GetValidIGD(devices, &urls, &data, lanAddress.data(), nLength, nullptr, 0) == nConnected;
#endif
    }

    // Zeroed, so that the destructor finds null pointers when no gateway was chosen.
    UPNPUrls urls{};
    IGDdatas data{};
    std::array<char, 64> lanAddress{}; // of this computer
};

} // namespace

void CPortMapping::MapPortThreadControl(bool fOn)
{
    if (portMappingThread.joinable()) {
        portMappingThread.interrupt();
        // A UPnP call under way is not cut short, so this can wait until it returns.
        portMappingThread.join();
    }
    if (fOn)
        portMappingThread = boost::thread([this] { RunNamedThread("upnp", [this] { RunPortMappingThread(); }); });
}

void CPortMapping::RunPortMappingThread()
{
    const auto gateway = AnswerInTime<std::shared_ptr<CGateway>>(CGateway::Find, kGatewayLimitMs);
    // The thread ends here and does not look again until it is switched on anew.
    if (!gateway) {
        LogFormat("No valid UPnP IGDs found\n");
        return;
    }
    if (fDiscover)
        gateway->LearnAddress(local);
    // Read once, so that the port removed at the end is the one that was mapped.
    const std::string strPort = std::to_string(GetConfiguredListenPort());
    try {
        for (;;) {
            gateway->Map(strPort);
            SleepMillis(kRenewalMs);
        }
    } catch (const boost::thread_interrupted&) {
        gateway->Unmap(strPort);
        // Passed on, so that whoever runs this function also learns of the interruption.
        throw;
    }
}
