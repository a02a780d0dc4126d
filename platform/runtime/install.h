// Where the program lies. Found from the place of this library, so that a build tree works like an
// installation.
#pragma once

class ZrString;

namespace zr
{

const ZrString& installFolder(); // without a separator at the end

} // namespace zr
