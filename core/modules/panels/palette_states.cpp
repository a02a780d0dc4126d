#include "modules/panels/palette_states.h"

#include "application/messages.h"
#include "hostui/message_names.h"
#include "hostui/ZrParameterCmdContext.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "variables/asymb.h"

#define ZR_PALETTE_STATE(function, name)                                                                     \
    void function(int state)                                                                                 \
    {                                                                                                        \
        setReadOnlySysVar(L##name, state);                                                                   \
    }
ZR_PALETTE_STATE(OPMActiveState, "OPMSTATE")
ZR_PALETTE_STATE(dbConnectActiveState, "DBCSTATE")
ZR_PALETTE_STATE(CTQSetState, "CTQSTATE")
ZR_PALETTE_STATE(TPSetState, "TPSTATE")
ZR_PALETTE_STATE(APSetState, "APSTATE")
ZR_PALETTE_STATE(SSMSetState, "SSMSTATE")
ZR_PALETTE_STATE(LayerManagerSetState, "LAYERMANAGERSTATE")
ZR_PALETTE_STATE(MSMSetState, "MSMSTATE")
ZR_PALETTE_STATE(DRSetState, "DRSTATE")
ZR_PALETTE_STATE(QCSetState, "QCSTATE")
ZR_PALETTE_STATE(ShowPaletteSetState, "SHOWPALETTESTATE")
ZR_PALETTE_STATE(AppStatusBarSetState, "APPSTATUSBARSTATE")
ZR_PALETTE_STATE(LightListSetState, "LIGHTLISTSTATE")
ZR_PALETTE_STATE(SunPropertiesSetState, "SUNPROPERTIESSTATE")
ZR_PALETTE_STATE(MaterialEditorSetState, "MATEDITORSTATE")
ZR_PALETTE_STATE(MaterialBrowserSetState, "MATBROWSERSTATE")
ZR_PALETTE_STATE(RenderPrefsSetState, "RENDERPREFSSTATE")
ZR_PALETTE_STATE(RenderEnvSetState, "RENDERENVSTATE")
#undef ZR_PALETTE_STATE

void ParametersSetStatus(int isOpen)
{
    setReadOnlySysVar(L"PARAMETERSSTATUS", isOpen);
    ZrParameterCmdContextService::instance()->showPalette(isOpen);
}

void ERSetState(int isOpen)
{
    setReadOnlySysVar(L"ERSTATE", isOpen);
    ZrRxVariablesDictionary::setInt16(L"XREFSTATE", static_cast<short>(isOpen));
}

void CleanScreenSetState(int isOpen)
{
    ZrRxVariablesDictionary::setInt16(L"CLEANSCREENSTATE", static_cast<short>(isOpen));
}

namespace
{
constexpr int forced = 2;

class PaletteGuard : public ZrRxVariableReactor
{
public:
    explicit PaletteGuard(ZrRxVariable* variable) : m_variable(variable) { variable->addReactor(this); }
    ~PaletteGuard() override { m_variable->removeReactor(this); }

    Zorv::ErrorStatus force(bool on)
    {
        const short now = ZrRxVariablesDictionary::getInt16(m_variable);
        resbuf value{nullptr, RTSHORT, {}};
        value.value.shortValue = static_cast<short>(on ? now | forced : now & ~forced);
        m_isOpen = true;
        const Zorv::ErrorStatus status = m_variable->setValue(value, nullptr);
        m_isOpen = false;
        return status;
    }

private:
    void changing(const ZrRxVariable*, ZrRxVariableChangingEventArgs& change) override
    {
        const int before = change.oldValue().value.shortValue, now = change.newValue().value.shortValue;
        if (!m_isOpen && (before ^ now) & forced)
            change.veto(before & forced ? rcCoreMsg(Message::PalettesStayOpaque).c_str() : nullptr);
    }

    ZrRxVariable* const m_variable;
    bool m_isOpen = false;
};
} // namespace

Zorv::ErrorStatus ForceTransparencyOff(bool off)
{
    static PaletteGuard guard(ZrRxVariablesDictionary::get()->getVariable(L"PALETTEOPAQUE"));
    return guard.force(off);
}
