#pragma once

// Makes the resources of look/ known to Qt: ":/icons/varnex" and the like. Once, before the first window.
void LoadLook();
