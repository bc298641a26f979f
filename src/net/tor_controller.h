#pragma once

#include "net/local_addresses.h"
#include "net/tor_control.h"

#include <array>
#include <memory>
#include <optional>
#include <string>

struct event;

inline constexpr char DEFAULT_TOR_CONTROL[] = "127.0.0.1:9051";

// Has a Tor daemon publish an onion service that leads to our listening port, and announces its address. When Tor goes
// away it tries again, at growing intervals. All of it happens on the thread that runs the event base.
class TorController
{
public:
    // `target` is the address of Tor's control port. The base and `local` must outlive this.
    TorController(event_base* base, std::string targetIn, CLocalAddresses& localIn);
    ~TorController();
    TorController(const TorController&) = delete;
    TorController& operator=(const TorController&) = delete;

private:
    struct EventDeleter
    {
        void operator()(event* timer) const;
    };
    // What proves that we can read Tor's cookie file.
    struct CookieProof
    {
        std::array<unsigned char, 32> cookie;
        std::array<unsigned char, 32> clientNonce;
    };

    bool Connect();
    void OnConnected();
    void OnDisconnected();
    void RemoveService();

    // The replies, in the order in which they come.
    void OnProtocolInfo(const TorControlReply& reply);
    void OnAuthChallenge(const TorControlReply& reply, const CookieProof& proof);
    void OnAuthenticated(const TorControlReply& reply);
    void OnServiceAdded(const TorControlReply& reply);

    void AuthenticateWithCookie(const std::string& strCookieFile);

    const std::string target;
    CLocalAddresses& local;
    TorControlConnection connection;
    std::unique_ptr<event, EventDeleter> reconnectTimer;
    double dReconnectSeconds = 1;

    std::string strPrivateKey; // of the service, as Tor wrote it
    std::optional<CNetworkEndpoint> service;
};

// The controller of the node, with "-torcontrol", on its thread "torcontrol". Stopping waits for the thread, which
// needs an interrupt to end; both do nothing when it was not started.
void StartTorController(CLocalAddresses& local);
void InterruptTorController();
void StopTorController();
