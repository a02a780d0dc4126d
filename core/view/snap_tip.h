// The tip beside a snapped point.
#pragma once

struct tagMSG;

namespace SnapTip
{
void filter(const tagMSG& message);
void destroy();
} // namespace SnapTip
