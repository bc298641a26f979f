#include "qt/shell/main.h"

#include "qt/kit/look.h"

#include <QApplication>
#include <QLabel>

int RunWindows(int argc, char* argv[])
{
    QApplication application(argc, argv);
    LoadLook();
    QLabel window("Varnex Core");
    window.show();
    return QApplication::exec();
}
