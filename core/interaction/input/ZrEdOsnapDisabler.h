// No running object snap as long as this lives, whatever the user switches meanwhile.
#pragma once

#include <optional>

#include "input/temporary_variable.h"

class ZrEdOsnapDisabler
{
public:
    explicit ZrEdOsnapDisabler(bool also3d = false); // snaps to surfaces and edges of solids
    ~ZrEdOsnapDisabler();
    ZrEdOsnapDisabler(const ZrEdOsnapDisabler&) = delete;
    ZrEdOsnapDisabler& operator=(const ZrEdOsnapDisabler&) = delete;

private:
    const int m_before;
    std::optional<TemporaryVariable> m_3d;
};
