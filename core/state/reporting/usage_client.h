// Counting what commands and clicks did. A host may install a client; without one nothing is counted and
// nothing leaves the machine.
#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "base/forward.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

class CMLWaypoint;
class CQnUiPaletteSet;
class IZrSmDatabase;
class IZrSmPersist;
class ZrDbRenderGlobal;
class ZrTally_Helmdial_Opt;
class ZrTally_Orbitron_Opt;
class ZrTally_Plot_Option;
class ZrTally_Publish_Option;
enum ZrTallyCmdFrom : int;
enum ZrTallyPublish_PageSetup : int;
enum ZrTallySSM_OpenFrom : int;
enum ZrTally_DockState : int;

namespace Quenlark::Zorvexa::PAL::Telemetry
{
struct TelemetryEvent;
}
namespace Quenlark::Zorvexa::PAL::FileSystem
{
struct FileSourceInfo;
}

// A drawing that was opened.
struct ZrTallyDocumentInfo {
    ZrString fingerprint, fileName;
    std::vector<std::pair<ZrString, ZrString>> variables; // those that the drawing keeps, with their values
};

// Single records, for clients that keep them.
class ZrEdTally
{
public:
    // One record. Numbers and answers go into it as texts.
    class ZrWaypoint
    {
    public:
        virtual ~ZrWaypoint() = default;
        virtual void addAttribute(const wchar_t* name, const wchar_t* value) = 0;
        void addAttribute(const wchar_t* name, double value); // "1.500000e+00"
        void addAttribute(const wchar_t* name, bool value);   // "True" or "False"
    };

    virtual ~ZrEdTally() = default;
    virtual bool isOperational() { return false; }
    virtual ZrWaypoint* createWaypoint(const wchar_t*) { return nullptr; }
    virtual void setUaLaunchType(const wchar_t*) {}
    virtual int getCurrentSessionId() { return 0; }
    virtual void userHeartBeat() {}
    virtual void machineHeartBeat() {}
};

// A client replaces what it wants to know. As it stands, each operation records nothing.
class ZrTallyUtil
{
public:
    using Text = const wchar_t*;
    using Texts = ZrArray<std::pair<Text, Text>>;
    using WideTexts = ZrArray<std::pair<Text, std::wstring>>;
    enum class InfoCmdType : int;

    virtual ~ZrTallyUtil() = default;
    virtual bool isOperational() { return false; }

#include "reporting/usage_operations.inc"

    virtual ZrEdTally* getZrEdTally();
};

ZrTallyUtil* zrtallyUtil();                            // never null
ZrTallyUtil* zredRegisterZrTALLY(ZrTallyUtil* client); // the one before; null brings back the default client
