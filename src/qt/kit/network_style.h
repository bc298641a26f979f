#pragma once

#include <QIcon>
#include <QPixmap>
#include <QString>

#include <memory>

// What the windows look like on a network, so that nobody takes test coins for money.
struct NetworkStyle
{
    const QString applicationName; // also tells whose settings are used
    const QIcon windowIcon;
    const QString titleSuffix; // "[testnet]"; empty on the main network
    const QPixmap splashImage;

    // For the name in the chain parameters. Null for one that has no windows. Needs the resources and translations.
    static std::unique_ptr<const NetworkStyle> forNetwork(const QString& strNetwork);
};
