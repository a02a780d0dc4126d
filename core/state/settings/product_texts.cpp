#include "settings/product_texts.h"

#include <cwctype>
#include <utility>

#include "application/messages.h"
#include "application/ZrApApp.h"
#include "database/classic_print.h"
#include "database/ZrDbHostApplicationServices.h"
#include "pal/Process.h"
#include "pal/Settings.h"
#include "runtime/utf8.h"
#include "settings/computer.h"
#include "settings/message_names.h"
#include "settings/revision.h"
#include "settings/small_services.h"

#define ZR_PRODUCT_TEXT(getter, text)                                                                        \
    const wchar_t* getter()                                                                                  \
    {                                                                                                        \
        return text;                                                                                         \
    }
ZR_PRODUCT_TEXT(thisProduct, L"Zorvexa")
ZR_PRODUCT_TEXT(thisProgram, L"zorv")
ZR_PRODUCT_TEXT(getCompanyName, L"Quenlark")
ZR_PRODUCT_TEXT(getZorvexaName, L"Zorvexa")
ZR_PRODUCT_TEXT(getZorvexaProgram, L"zorv")
ZR_PRODUCT_TEXT(getQuivFullName, L"Quenlark")
ZR_PRODUCT_TEXT(getQuivShortName, L"Quenlark")
ZR_PRODUCT_TEXT(getMapName, L"Zorvexa Map")
ZR_PRODUCT_TEXT(getOEMName, L"Zorvexa OEM")
#undef ZR_PRODUCT_TEXT

// What modules have renamed is called so in titles and messages; files keep the product's own name.
static ZrString& productName()
{
    static ZrString name = thisProduct();
    return name;
}

ZrString GetProductName()
{
    return productName();
}

void zredSetProductName(const wchar_t* name)
{
    constexpr std::size_t longest = 20;
    productName() = ZrString(name).substr(0, longest);
}

ZrString ZorvVersionInfo::releaseMajorMinorString()
{
    return L"R" + RegistryVersionNumber();
}

ZrString ZorvVersionInfo::RegistryVersionNumber()
{
    return ZrString::format(L"%d.%d", releaseMajorVersion(), releaseMinorVersion());
}

const wchar_t* versionNameFull()
{
    static const ZrString text = ZorvVersionInfo::versionNameString();
    return text;
}

// The user's settings lie below this name.
ZrString ZorvVersionInfo::programInstallIdString()
{
    const ZrString root = zrdbHostApplicationServices()->getUserRegistryProductRootKey();
    return root.substr(root.rfind(L'\\') + 1);
}

ZrString GetBuildVersion()
{
    return ZorvVersionInfo::versionNumberString() + ZrString(L"(x64)");
}

const wchar_t* getGitCommitId()
{
    return builtRevision;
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
    static const ZrString text = releaseMarketVersion() + L"." + RegistryVersionNumber() + L".100";
    return text;
}

bool isAspInstalled()
{
    constexpr unsigned missing = ~0U;
    static const unsigned value =
        Quenlark::Zorvexa::PAL::Settings::getProductSettingsUInt32(L"", L"ASPInstall", missing);
    return value != 0 && value != missing;
}

bool isBetaMode()
{
    static const bool isBeta =
        Quenlark::Zorvexa::PAL::Settings::getProductSettingsUInt32(L"", L"BetaMode", 0) == 1;
    return isBeta;
}

const wchar_t* zrGetUserName()
{
    static const ZrString name = [] {
        constexpr std::size_t longest = 29;
        const wchar_t* const known = agetenv(L"LOGNAME");
        const ZrString user =
            known && *known ? ZrString(known) : zr::fromUtf8(Quenlark::Zorvexa::PAL::Platform::userName());
        return user.substr(0, longest);
    }();
    return name;
}

ZrString ZrCoreStringUtils::replaceProductMacroStrings(const ZrString& text)
{
    const std::pair<const wchar_t*, const wchar_t*> placeholders[] = {
        {L"%PRODUCT%", thisProduct()},
        {L"%PROGRAM%", thisProgram()},
        {L"%COMPANY%", getCompanyName()},
        {L"%ZORVEXA%", getZorvexaName()},
        {L"%ZORVPROGRAM%", getZorvexaProgram()},
        {L"%QUIVFULLNAME%", getQuivFullName()},
        {L"%QUIVSHORTNAME%", getQuivShortName()},
        {L"%ZORVEXAMAP%", getMapName()},
        {L"%ZORVEXAOEM%", getOEMName()},
    };
    ZrString replaced = text;
    for (const auto& [placeholder, name] : placeholders)
        replaced.replaceAll(placeholder, name);
    return replaced;
}

// Without a locale, which this program never sets, iswspace knows none of the spaces of other scripts.
static bool mayBreakAfter(wchar_t character)
{
    constexpr std::wstring_view spaces =
        L"\x85\x1680\x2000\x2001\x2002\x2003\x2004\x2005\x2006\x2008\x2009\x200A\x2028\x2029\x205F\x3000";
    return std::iswspace(static_cast<std::wint_t>(character)) || spaces.find(character) != spaces.npos;
}

ZrString ZrCoreStringUtils::wrapString(const ZrString& text, int width, ZrString& rest)
{
    rest.clear();
    if (width < 1 || static_cast<int>(text.size()) <= width)
        return text;
    int end = width;
    while (end > 1 && !mayBreakAfter(text[end - 1]))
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
    do
        lines.append(wrapString(ZrString(rest), width, rest));
    while (!rest.empty());
    return lines;
}

static const ZrString productElement = L"<ProductInformation name =\"";

ZrString ProductXmlStr()
{
    const ZrLocale locale = zrdbHostApplicationServices()->getProductLocale();
    return productElement + thisProduct() + L"\" build_version=\"" + GetBuildVersion() +
           L"\" registry_version=\"" + ZorvVersionInfo::RegistryVersionNumber() + L"\" install_id_string=\"" +
           ZorvVersionInfo::programInstallIdString() +
           ZrString::format(L"\" registry_localeID=\"%d\" git_commit_id=\"%s\"/>",
                            ZrLocaleService::getWinLCIDFromLocaleClass(locale), getGitCommitId());
}

bool isOfThisProduct(const ZrString& information)
{
    return information.starts_with(productElement + thisProduct() + L"\"");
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
    if (collect)
        return text;
    zrutPrintf(L"%s", text);
    return {};
}
