#include "qt/shell/main.h"

#include <google/protobuf/message_lite.h>

// varnex-qt is the node with its wallet in windows.

int main(int argc, char* argv[])
{
    GOOGLE_PROTOBUF_VERIFY_VERSION;
    const int nStatus = RunWindows(argc, argv);
    google::protobuf::ShutdownProtobufLibrary();
    return nStatus;
}
