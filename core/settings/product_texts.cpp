/*
 * Supplies the product's names, version texts and start banner, and helpers that fill in
 * placeholders and wrap text. The names come from three small functions that the banner and the
 * placeholders use too, so a name is changed in one place. Texts that are returned as pointers but
 * put together at run time are kept in statics.
 */
#include "settings/product_texts.h"

#include <cwctype>
#include <utility>

#include "application/messages.h"
#include "commands/machine.h"
#include "database/classic_print.h"
#include "input/prompts.h"
#include "pal/Settings.h"
#include "settings/message_names.h"
#include "settings/small_services.h"

const wchar_t* thisProduct()
{
    return L"Zorvexa";
}

const wchar_t* thisProgram()
{
    return L"zorv";
}

const wchar_t* getCompanyName()
{
    return L"Quenlark";
}

ZrString GetProductName()
{
    return thisProduct();
}

ZrString ZorvVersionInfo::releaseMajorMinorString()
{
    return L"R" + RegistryVersionNumber();
}

ZrString ZorvVersionInfo::RegistryVersionNumber()
{
    return ZrString::format(L"%d.%d", releaseMajorVersion(), releaseMinorVersion());
}

ZrString ZorvVersionInfo::releaseMarketVersion()
{
    return L"2025";
}

const wchar_t* ZorvVersionInfo::versionNumberString()
{
    return L"V.100.M.416";
}

const wchar_t* ZorvVersionInfo::externalVersionString()
{
    // The returned pointer reaches into this string, so it has to outlive the call.
    static const ZrString text = releaseMarketVersion() + L"." + RegistryVersionNumber() + L".100";
    return text;
}

bool isBetaMode()
{
    // Read once and kept, so a changed setting counts only after a restart. Values other than 1
    // mean no.
    static const bool isBeta =
        Quenlark::Zorvexa::PAL::Settings::getProductSettingsUInt32(L"", L"BetaMode", 0) == 1;
    return isBeta;
}

const wchar_t* zrGetUserName()
{
    static const ZrString name = [] {
        constexpr std::size_t longest = 29;
        // Without LOGNAME the name is empty; a longer one is cut to 29 characters. The first
        // answer is kept for the whole run.
        const wchar_t* const known = agetenv(L"LOGNAME");
        return ZrString(known ? known : L"").substr(0, longest);
    }();
    return name;
}

ZrString ZrCoreStringUtils::replaceProductMacroStrings(const ZrString& text)
{
    const std::pair<const wchar_t*, const wchar_t*> placeholders[] = {
        {L"%PRODUCT%", thisProduct()},          {L"%PROGRAM%", thisProgram()},
        {L"%COMPANY%", getCompanyName()},       {L"%ZORVEXA%", thisProduct()},
        {L"%ZORVPROGRAM%", thisProgram()},      {L"%QUIVFULLNAME%", getCompanyName()},
        {L"%QUIVSHORTNAME%", getCompanyName()}, {L"%ZORVEXAMAP%", thisProduct()},
        {L"%ZORVEXAOEM%", thisProduct()},
    };
    ZrString replaced = text;
    // The closing percent sign belongs to each placeholder, so %ZORVEXA% doesn't match the
    // beginning of %ZORVEXAMAP%.
    for (const auto& [placeholder, name] : placeholders)
        replaced.replaceAll(placeholder, name);
    return replaced;
}

// Returns the first line and leaves what follows it in rest, which is empty when all of the text
// fitted. The two joined give the text again, as no character is dropped.
ZrString ZrCoreStringUtils::wrapString(const ZrString& text, int width, ZrString& rest)
{
    rest.clear();
    // A width below 1 gives the whole text back, which also lets the loop over all lines come to
    // an end.
    if (width < 1 || static_cast<int>(text.size()) <= width)
        return text;
    int end = width;
    // Goes back from the width to the last whitespace, which stays at the end of this line. "ab
    // cd" at width 4 steps from end 4 to 3 and gives "ab " with "cd" as the rest.
    while (end > 1 && !std::iswspace(static_cast<std::wint_t>(text[end - 1])))
        --end;
    if (end == 1)
        end = width; // one long word
    rest = text.substr(end);
    return text.substr(0, end);
}

ZrArray<ZrString> ZrCoreStringUtils::wrapString(const ZrString& text, int width)
{
    ZrArray<ZrString> lines;
    ZrString rest = text;
    // Runs at least once, so an empty text gives one empty line. The inner call gets a copy of
    // rest because it clears rest before it reads the text.
    do
        lines.append(wrapString(ZrString(rest), width, rest));
    while (!rest.empty());
    return lines;
}

// "     Z O R V E X A (R)"
static ZrString spacedProduct()
{
    ZrString product = thisProduct(), line = L"    ";
    for (const wchar_t c : product.makeUpper()) {
        line += L' ';
        line += c;
    }
    return line + L" (R)";
}

ZrString banner(bool collect)
{
    constexpr const wchar_t* copyrightYear = L"2024";
    const ZrString lines[] = {
        spacedProduct(), ZrString::format(rcCoreMsg(Message::BannerCompany), copyrightYear, getCompanyName()),
        ZrString::format(rcCoreMsg(Message::BannerVersion), ZorvVersionInfo::RegistryVersionNumber(),
                         ZorvVersionInfo::versionNumberString(), machine())};
    ZrString text;
    for (const ZrString& line : lines)
        text += line + L"\n";
    // When collecting, the caller gets the text and nothing is printed; otherwise it is printed
    // and the result is empty.
    if (collect)
        return text;
    cwait();
    zrutPrintf(L"%s", text);
    return {};
}
