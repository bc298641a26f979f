#pragma once

#include "foundation/secure_memory.h"

class QLineEdit;

// Fields in which people type or read secrets.
namespace GUIUtil {

// In UTF-8, without a copy left behind.
SecureString ReadSecret(const QLineEdit& field);
// Empties the field, and overwrites the text where it lies.
void WipeSecret(QLineEdit& field);

} // namespace GUIUtil
