#include "qt/kit/look.h"

#include <QtGlobal>

void LoadLook()
{
    Q_INIT_RESOURCE(look);
}
