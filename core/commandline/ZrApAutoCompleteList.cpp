#include "commandline/ZrApAutoCompleteList.h"

// There is no vocabulary yet: Tab leaves the text as it is.
void ZrApAutoCompleteList::initialize(const wchar_t*, Kind)
{
    m_values.clear();
}
