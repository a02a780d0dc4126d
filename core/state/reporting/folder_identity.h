// Folders that several machines share have a name on each of them, and one identity, which stands in a file
// inside.
#pragma once

#include "pal/FileSystem.h"
#include "runtime/ZrString.h"

// Any thread. Makes the file when there is none. While none can be read, the identity stays that of before.
void readFolderIdentity(const ZrString& folder);
ZrString folderIdentity(); // as read last

// A path as all machines know it that reach the same share.
ZrString getTrailwiseCanonicalPath(const ZrString& path);
ZrString pathOnShare(const zr::Mount& share, const ZrString& path);
