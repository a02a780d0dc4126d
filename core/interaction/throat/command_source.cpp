#include "throat/CommandSourceObject.h"

#include <algorithm>
#include <vector>

#include "documents/ZrApDocManager.h"

// Commands of several documents can wait at a time, and end in any order.
static std::vector<const CommandSourceObject*>& all()
{
    static std::vector<const CommandSourceObject*> declared;
    return declared;
}

CommandSourceObject::CommandSourceObject(ZrDbObjectId source)
    : m_document(zrDocManagerPtr()->curDocument()), m_source(source)
{
    all().push_back(this);
}

CommandSourceObject::~CommandSourceObject()
{
    std::erase(all(), this);
}

ZrDbObjectId CommandSourceObject::currentCommandSourceObjectId()
{
    const ZrApDocument* const document = zrDocManagerPtr()->curDocument();
    const auto newest = std::find_if(all().rbegin(), all().rend(),
                                     [=](const auto* each) { return each->m_document == document; });
    return newest == all().rend() ? ZrDbObjectId() : (*newest)->m_source;
}
