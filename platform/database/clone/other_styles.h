// Binding a reference keeps the look of its tables, notes and multilines.
#pragma once

class ZrDbDictionary;
class ZrString;

namespace zr
{

// While it lives, styles of these come as "site$0$Standard" where their name is taken.
class BringsOtherStyles
{
public:
    explicit BringsOtherStyles(bool brings);
    ~BringsOtherStyles();
    BringsOtherStyles(const BringsOtherStyles&) = delete;
    BringsOtherStyles& operator=(const BringsOtherStyles&) = delete;

    static bool isOn();

private:
    const bool m_before;
};

ZrString boundName(const ZrDbDictionary& styles, const ZrString& name); // "site$0$list" for "site|list"

} // namespace zr
