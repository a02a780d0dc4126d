// Commands that change a view let it glide there, so that people see where they get. VTENABLE says which do,
// VTDURATION how long it takes.
#pragma once

struct pview;

// Shows the way from the view of the current viewport, which stays as it is. Nothing happens where nobody
// watches, or a script has no time to.
void glideTo(const pview& view);
