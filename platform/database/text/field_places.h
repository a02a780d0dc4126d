// The fields of paragraphs, for the single lines of text that come in their place.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "runtime/ZrString.h"

class ZrDbField;
class ZrDbMText;

namespace zr
{

class FieldPlaces
{
public:
    explicit FieldPlaces(const ZrDbMText& text);
    ~FieldPlaces();

    // The next letters of the text as a line needs them, which `written` knows. Fields that lie in them as a
    // whole stand there as users type them.
    ZrString typed(const std::wstring& letters, const std::function<ZrString(const ZrString&)>& written);

private:
    struct Letter {
        wchar_t sign;
        int field;
        bool begins, ends; // that field
    };

    const Letter* next(wchar_t sign);

    std::unique_ptr<ZrDbField> m_fields;
    std::vector<Letter> m_letters; // without blanks, which get lost where lines end
    std::size_t m_at = 0;
};

std::vector<ZrString> piecesWithFields(const ZrDbMText& text); // what its pieces show, in their order

} // namespace zr
