#pragma once

#include "node/layer.h"

#include <string>

// The options of varnex-qt that varnexd has not.
class CWindowsLayer : public CNodeLayer
{
public:
    std::vector<CNodeOption> Options() const override;
};

// The help of all options of varnex-qt, in the layout of its console.
std::string BuildWindowsHelpText();
