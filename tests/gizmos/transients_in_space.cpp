/*
 * Puts transients into a shaded viewport and checks, word by word, what the view behind it is
 * told. A kernel made for the shaded style hands out a Recorder as the view, and that appends a
 * word such as 4/2.add to a shared static string when something happens to its models. A test
 * makes a change through heardOf, which also has the picture made, and compares the text it
 * returns. The kernel has to stand before show(shaded), and leftovers in the string have to go
 * before the first comparison.
 */
#include "modules/transients/transient_services.h"
#include "support/VisualStyles.h"

#include "transients/transient_calls.h"
#include "transients/ZrCompoundTransient.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "transients/ZrTransientManagerService.h"
#include "viewports/GsTransient.h"
#include "viewports/ZrViewportUiHost.h"

namespace
{
// Writes down what it is told, by the numbers of its models.
struct Recorder : SpaceView {
    struct Model : ZrGsModel {
        Model(std::string name, std::string& heard) : name(std::move(name)), heard(heard) {}
        void onAdded(ZrGiDrawable*, ZrGiDrawable*) override { heard += name + ".child "; }
        void onModified(ZrGiDrawable*, ZrGiDrawable* parent) override
        {
            heard += name + (parent ? ".childChanged " : ".changed ");
        }
        void onErased(const ZrGiDrawable*, ZrGiDrawable*) override { heard += name + ".childGone "; }
        const std::string name;
        std::string& heard;
    };
    std::unique_ptr<ZrGsModel> createModel(ZrGsModel::RenderType type, int order, bool isSelectable) override
    {
        // The name is type/order, so type 4 and order 2 give 4/2; a model that cannot be selected
        // gets a ! after it. No expected text holds a !, so the flag is checked along the way.
        return std::make_unique<Model>(
            std::to_string(type) + "/" + std::to_string(order) + (isSelectable ? "" : "!"), heard);
    }
    bool add(ZrGiDrawable*, ZrGsModel& model) override
    {
        // The cast holds as long as the models handed in come from createModel above; with another
        // class it would be undefined.
        heard += static_cast<Model&>(model).name + ".add ";
        return true;
    }
    void erase(const ZrGiDrawable*, ZrGsModel& model) override
    {
        heard += static_cast<Model&>(model).name + ".erase ";
    }
    void removeModel(ZrGsModel& model) override { heard += static_cast<Model&>(model).name + ".remove "; }
    // Static, since the kernel makes the views and the tests get no hold of them. It also outlives
    // the views, so the .remove words of a closing one can still be read.
    static inline std::string heard;
};

struct RecordingKernel : SpaceKernel {
    using SpaceKernel::SpaceKernel;
    std::unique_ptr<ZrGsView> createView(ZrViewport&) override { return std::make_unique<Recorder>(); }
};

struct TransientsInSpace : VisualStyles {
    std::string heardOf(const std::function<void()>& change)
    {
        inApplication(change);
        // Comes before the text is taken, so that what the view hears while painting counts too.
        picture();
        return std::exchange(Recorder::heard, {});
    }
    ZrDcVectorTransient mark{{10, 10, 0}, {50, 50, 0}, {255, 0, 0}},
        part{{10, 10, 0}, {20, 0, 0}, {0, 0, 255}};
    const int other = TransientOrder::Usual + 1;
};
} // namespace

TEST_F(TransientsInSpace, GoIntoTheModelOfTheirPlace)
{
    set(L"CURSORTYPE", 1);
    set(L"UCSICON", 0);
    set(L"VPCONTROL", 0);
    const RecordingKernel kernel(shaded);
    EXPECT_FALSE(zrgiGetTransientManager()->addTransient(&mark, kTransientIn3d, 0, {})); // all is flat
    ASSERT_EQ(show(shaded), Zorv::eOk);
    // Drops what was heard while the view came up.
    heardOf([] {});
    EXPECT_EQ(heardOf([&] { AddTransient(&mark, kTransientHighlight, 2); }), "4/2.add ");
    EXPECT_EQ(heardOf([&] { AddChildTransient(&part, &mark); }), "4/2.child ");
    EXPECT_EQ(heardOf([&] { UpdateChildTransient(&part, &mark); }), "4/2.childChanged ");
    // The child is told along with its parent, after it.
    EXPECT_EQ(heardOf([&] { UpdateTransient(&mark); }), "4/2.changed 4/2.childChanged ");
    inApplication([&] {
        const int here = GetCurVP()->windowNumber();
        EXPECT_TRUE(currentTransients()->getZrGsModel(kTransientHighlight, 2, here));
        EXPECT_FALSE(currentTransients()->getZrGsModel(kTransientHighlight, 1, here));
    });
    EXPECT_EQ(heardOf([&] { EraseTransient(&mark); }), "4/2.childGone 4/2.erase ");
    // Order 0 comes out as 128. The constant other lies one above Usual and shows up as 129 below.
    EXPECT_EQ(heardOf([&] { AddTransient(&mark, kTransientIn3d, 0); }), "1/128.add ");

    EXPECT_EQ(show(flat),
              Zorv::eOk); // the models go with the view; what isn't only for it comes back with one
    // Both removals stem from the closed view. Adding the part says nothing while all is flat; its
    // word comes when the shaded view is back. 4/2 does not return, as the mark was erased from it
    // before.
    EXPECT_EQ(heardOf([&] { AddTransient(&part, kTransientTopmost, other); }), "1/128.remove 4/2.remove ");
    EXPECT_EQ(show(shaded), Zorv::eOk);
    EXPECT_EQ(heardOf([] {}), "1/128.add 5/129.add ");
}

TEST_F(TransientsInSpace, HoldTheElementsOfViewports)
{
    set(L"CURSORTYPE", 1);
    set(L"UCSICON", 0);
    set(L"VPCONTROL", 0);
    const RecordingKernel kernel(shaded);
    constexpr int kind = 99;
    // Made anew for each use, so the element has to stay with the viewport and not with the host.
    const auto host = [] { return ZrViewportUiHost(GetCurVP()); };
    inApplication([&] {
        host().addElement(new GsTransient(kind, ZrGsModel::Topmost));
        EXPECT_TRUE(host().enableElement(kind, true, false));
    });
    // The string is static and may still hold words from an earlier test.
    Recorder::heard.clear();
    ASSERT_EQ(show(shaded), Zorv::eOk); // it moves over from the flat picture
    EXPECT_EQ(heardOf([] {}), "5/111.add ");
    EXPECT_EQ(heardOf([&] { host().updateElement(kind); }), "5/111.changed ");
    EXPECT_EQ(heardOf([&] { host().enableElement(kind, false, false); }), "5/111.erase ");
    EXPECT_EQ(heardOf([&] {
                  // The element is disabled here, so the new type decides where enabling puts it:
                  // 2/111 instead of 5/111.
                  host().getElement(kind)->setGsModelType(ZrGsModel::Direct);
                  host().enableElement(kind, true, false);
              }),
              "2/111.add ");
    // It is still enabled, so removing it has to take it out of its model too.
    EXPECT_EQ(heardOf([&] { host().removeElement(kind); }), "2/111.erase ");
    EXPECT_EQ(show(flat), Zorv::eOk);
}
