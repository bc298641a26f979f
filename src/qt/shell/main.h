#pragma once

#include <functional>

// The whole run of varnex-qt. Returns its exit status. Tests steer it from `whenReady`, which runs before anything
// shows, and can press the buttons of all boxes.
int RunWindows(int argc, char* argv[], const std::function<void()>& whenReady = {});
