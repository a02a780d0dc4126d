// Names and versions of the product, as messages, files and settings show them.
#pragma once

#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

inline constexpr int kLongestProductName = 21; // characters shown of it

const wchar_t* thisProduct();
const wchar_t* thisProgram(); // also the stem of the product's files
const wchar_t* getCompanyName();
const wchar_t* getZorvexaName(); // of the full product, where this one is an edition
const wchar_t* getZorvexaProgram();
const wchar_t* getQuivFullName(); // of the maker
const wchar_t* getQuivShortName();
const wchar_t* getMapName(); // of editions
const wchar_t* getOEMName();
ZrString GetProductName();
const wchar_t* versionNameFull(); // "25.0"

class ZorvVersionInfo
{
public:
    static int releaseMajorVersion() { return 25; }
    static int releaseMinorVersion() { return 0; }
    static ZrString releaseMajorMinorString(); // "R25.0"
    static ZrString RegistryVersionNumber();   // "25.0"
    static ZrString releaseMarketVersion();    // the year
    static ZrString versionNameString() { return RegistryVersionNumber(); }
    static const wchar_t* versionString() { return versionNameFull(); }
    static const wchar_t* versionNumberString();   // of this build
    static const wchar_t* externalVersionString(); // year, major, minor and a hundred: "2025.25.0.100"
    static ZrString programInstallIdString();      // one for each installed version and language
};
ZrString GetBuildVersion();      // with the kind of machine
const wchar_t* getGitCommitId(); // of the sources: 40 digits, all 0 where they have no history

// What drawings keep about the program that saved them: an XML element.
ZrString ProductXmlStr();
bool isOfThisProduct(const ZrString& information);

// Product, company, version and machine, as the program says them when it starts. Collected, they are the
// answer; else they go to the command line and the answer is empty.
ZrString banner(bool collect);

bool isAspInstalled();          // ASPInstall in the machine's settings: searches look sooner for newer input
bool isBetaMode();              // said by the machine's settings when it was installed
const wchar_t* zrGetUserName(); // as the user logged in, at most 29 characters

class ZrCoreStringUtils
{
public:
    // "%PRODUCT%" and its kind in texts of messages.
    static ZrString replaceProductMacroStrings(const ZrString& text);

    // Lines of at most so many characters, broken after white space. Below 1: as it is.
    static ZrString wrapString(const ZrString& text, int width, ZrString& rest);
    static ZrArray<ZrString> wrapString(const ZrString& text, int width);
};
