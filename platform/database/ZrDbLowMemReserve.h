// Memory that is kept for the moment when there is no more: work that runs then still comes to an end, and
// the user can be asked what shall become of it.
#pragma once

class ZrDbLowMemReserve
{
public:
    static void initialize(int megabytes);
    static bool isLowMemDetected(); // the reserve had to be used
    static bool hasRunOut();        // also the last of it: what runs has to end now
    static bool restoreReserve();   // false: there still isn't enough
};
