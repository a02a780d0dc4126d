// What hosts send to a drawing window for fingers on a trackpad, and wheels without notches.
#pragma once

struct ScrollEvent {
    static constexpr unsigned message = 10836;    // with the address of the event
    static constexpr unsigned otherWay = 0x80000; // trackpads zoom, all others pan

    int x, y; // of the pointer on the screen
    unsigned flags;
    double right, down; // pixels that the view moves over the drawing; zooming, above 0 goes closer
    int device;         // WheelDevice
};

// With the steps in the high word, above 0 for closer, and the pointer on the screen.
inline constexpr unsigned pinchMessage = 10837;
