// The one entity record of the older list functions, put aside for nested work.
#pragma once

struct saveentbuf;

saveentbuf* saveent();
void restent(saveentbuf* saved); // and frees it
