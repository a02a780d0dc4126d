// What a palette of parameters lists.
#include "hostui/ZrParameterCmdContext.h"
#include "modules/panels/palette_states.h"
#include "support/Drafting.h"

namespace
{
// What the contexts are told, in order: the first letter of the name and then + for registered, -
// for unregistered, ! for activated and ? for deactivated.
std::string told;

struct Context : ZrParameterCmdContext {
    explicit Context(const wchar_t* name) : name(name) {}
    // The service holds pointers to contexts, so each takes itself out before it goes.
    ~Context() override { ZrParameterCmdContextService::instance()->unregisterContext(this); }
    const ZrString& contextName() const override { return name; }
    bool isApplicable() const override { return applies; }
    void registerCollection() override { told += letter() + "+ "; }
    void unregisterCollection() override { told += letter() + "- "; }
    void activate() override { told += letter() + "! "; }
    void deactivate() override { told += letter() + "? "; }
    std::string letter() const { return {static_cast<char>(name[0])}; }

    const ZrString name;
    bool applies = true;
};
} // namespace

TEST_F(Drafting, ListsParametersOfWhatTheUserEdits)
{
    ZrParameterCmdContextService& service = *ZrParameterCmdContextService::instance();
    Context drawing(L"Drawing"), block(L"Block"), same(L"Block");
    service.registerContext(&drawing);
    service.activateContext(&drawing);
    EXPECT_EQ(told, "") << "no palette is open";
    // Opening the palette makes up for what came before it: D+ and D!.
    inApplication([] { ParametersSetStatus(1); });
    service.registerContext(&block);
    EXPECT_NE(service.registerContext(&same), Zorv::eOk);
    service.activateContext(&block);
    service.deactivateContext(&block);
    // Block takes over from Drawing with D? and B!, and when it is deactivated Drawing comes back
    // by itself. The refused context leaves no trace.
    EXPECT_EQ(told, "D+ D! B+ D? B! B? D! ");
    {
        Context passing(L"Passing"); // its parameters are never listed
        service.activateContext(&passing);
    }
    EXPECT_EQ(service.getActiveContext(), &drawing);
    told.clear();
    // A context that doesn't apply isn't given out as active, though it was activated before.
    drawing.applies = false;
    EXPECT_FALSE(service.getActiveContext());
    inApplication([] { ParametersSetStatus(0); });
    // Closing ends the active one first and then unregisters both.
    EXPECT_EQ(told, "D? D- B- ");
}
