#include "application/object_words.h"

#include "application/messages.h"
#include "runtime/ZrRxClass.h"
#include "runtime/ZrRxResourceInstance.h"

ZrString wordFor(const ZrRxClass& kind)
{
    ZrString word = kind.dxfName() ? kind.dxfName() : kind.name();
    zredGetCoreResourceInstance()->tryLoadText((L"Object." + word).c_str(), word);
    return word;
}
