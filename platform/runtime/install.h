// Where the program lies. Found from the place of this library, so that a build tree works like an
// installation.
#pragma once

class ZrString;

namespace zr
{

const ZrString& installFolder(); // without a separator at the end

// The support file of that name which came with the program: it lies beneath those of an office or a user,
// who add to it. Empty: there is none, or it is that file itself.
ZrString shippedFile(const ZrString& path);

} // namespace zr
