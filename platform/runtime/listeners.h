// Tells listeners of something. They may come and go meanwhile: who has gone hears nothing any more, who has
// just come hears the next notice.
#pragma once

#include "runtime/ZrArray.h"

namespace zr
{

template <class Listener, class Notice>
void tellAll(const ZrArray<Listener*>& listeners, const Notice& notice) // notice(listener)
{
    constexpr int few = 8;
    const int count = listeners.length();
    if (count <= few) { // nearly always; each change of an object comes here several times
        Listener* all[few] = {};
        for (int i = 0; i < count; ++i)
            all[i] = listeners[i];
        for (int i = 0; i < count; ++i)
            if (listeners.contains(all[i]))
                notice(*all[i]);
        return;
    }
    for (Listener* const each : ZrArray<Listener*>(listeners))
        if (listeners.contains(each))
            notice(*each);
}

} // namespace zr
