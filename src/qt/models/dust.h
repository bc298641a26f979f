#pragma once

#include "foundation/amount.h"

#include <QString>

namespace GUIUtil {

// Whether a payment to this address is too small for nodes to pass it on. The address need not be valid.
bool isDust(const QString& address, CAmount amount);

} // namespace GUIUtil
