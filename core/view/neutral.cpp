// There are no tips beside the pointer yet.
#include "view/snap_tip.h"

void SnapTip::filter(const tagMSG&) {}

void SnapTip::destroy() {}
