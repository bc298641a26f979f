#pragma once

class QObject;

// When a dialog closes, the window manager gives the focus to the window behind it a moment later. A window that is
// blocked by then does not take it, and has no keyboard until somebody clicks.

// From now on, for as long as the watcher lives. There is one.
void WatchFocus(QObject* watcher);

// Waits for that moment, with the windows painted; clicks and keys stay where they are. Returns at once when nobody
// gives the focus back: while another program is in front, or where no window manager runs.
void WaitForFocus();
