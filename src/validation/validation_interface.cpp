/*
 * Breaks a connected block down into its transactions for the listeners, and keeps the list of
 * these. Each change copies the list and swaps it under the lock, so a `Notify` under way goes on
 * with the list it started with.
 */
#include "validation/validation_interface.h"

#include "chaindata/block.h"

#include <utility>

void CValidationInterface::BlockConnected(const CBlock& block)
{
    // An override that still wants the single calls must call this one.
    for (const CTransaction& tx : block.vtx)
        TransactionSynced(tx, &block);
}

void CValidationSignals::Register(std::shared_ptr<CValidationInterface> listener)
{
    const std::lock_guard lock(cs_listeners);
    Listeners changed = *listeners;
    changed.push_back(std::move(listener));
    listeners = std::make_shared<const Listeners>(std::move(changed));
}

void CValidationSignals::Unregister(const CValidationInterface* listener)
{
    std::shared_ptr<const Listeners> old; // the listener may end here, which must not happen under the lock
    const std::lock_guard lock(cs_listeners);
    Listeners changed = *listeners;
    std::erase_if(changed, [listener](const auto& registered) { return registered.get() == listener; });
    old = std::exchange(listeners, std::make_shared<const Listeners>(std::move(changed)));
}

void CValidationSignals::UnregisterAll()
{
    // Declared before the lock and so destroyed after it: a listener that ends may call back here.
    std::shared_ptr<const Listeners> old;
    const std::lock_guard lock(cs_listeners);
    old = std::exchange(listeners, std::make_shared<const Listeners>());
}

std::shared_ptr<const CValidationSignals::Listeners> CValidationSignals::Snapshot() const
{
    const std::lock_guard lock(cs_listeners);
    return listeners;
}
