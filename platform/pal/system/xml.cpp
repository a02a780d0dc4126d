#include "pal/xml.h"

#include "pal/FileSystem.h"

#include <expat.h>
#include <memory>

namespace zr
{
namespace
{
using Start = std::function<void(const std::string&, const XmlAttributes&)>;

void startElement(void* start, const char* name, const char** attributes)
{
    XmlAttributes found;
    for (; *attributes; attributes += 2)
        found[attributes[0]] = attributes[1];
    (*static_cast<const Start*>(start))(name, found);
}
} // namespace

bool readXml(const wchar_t* path, const Start& start)
{
    std::string text;
    if (!readFile(path, text))
        return false;
    const std::unique_ptr<std::remove_pointer_t<XML_Parser>, void (*)(XML_Parser)> parser(
        XML_ParserCreate(nullptr), XML_ParserFree);
    XML_SetUserData(parser.get(), const_cast<Start*>(&start));
    XML_SetStartElementHandler(parser.get(), startElement);
    return XML_Parse(parser.get(), text.data(), static_cast<int>(text.size()), XML_TRUE) == XML_STATUS_OK;
}
} // namespace zr
