#include "foundation/encodings.h"

#include <zmq.h>

#include <cstdio>

// varnex-test-subscriber ADDRESS TOPIC...: subscribes to these messages and prints the frames of each on a line, as hex
// behind the topic. It says "ready" first, and goes on until it is killed. nodes.py calls it.

int main(int argc, char* argv[])
{
    void* const context = zmq_ctx_new();
    void* const socket = zmq_socket(context, ZMQ_SUB);
    for (int i = 2; i < argc; ++i)
        zmq_setsockopt(socket, ZMQ_SUBSCRIBE, argv[i], std::string_view(argv[i]).size());
    if (argc < 3 || zmq_connect(socket, argv[1]) != 0) {
        std::fputs("Usage: varnex-test-subscriber ADDRESS TOPIC...\n", stderr);
        return 1;
    }
    std::puts("ready");
    std::fflush(stdout);
    for (;;) {
        std::string line;
        int fMore = 1;
        while (fMore) {
            zmq_msg_t frame;
            zmq_msg_init(&frame);
            if (zmq_msg_recv(&frame, socket, 0) < 0)
                return 1;
            const auto* const pBytes = static_cast<const unsigned char*>(zmq_msg_data(&frame));
            const size_t nSize = zmq_msg_size(&frame);
            line += line.empty() ? std::string(pBytes, pBytes + nSize) : " " + HexEncode(pBytes, pBytes + nSize);
            fMore = zmq_msg_more(&frame);
            zmq_msg_close(&frame);
        }
        std::puts(line.c_str());
        std::fflush(stdout);
    }
}
