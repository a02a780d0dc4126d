// Texts that follow the drawing.
#include "database/ZrDbField.h"

#include "database/editor_hooks.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbMText.h"
#include "through_files.h"

// Fields are codes within a text that are replaced by an answer. addText() writes the codes,
// shown() reads the answers, and zrdbEvaluateFields() brings the answers up to date after the
// drawing has changed.
class Fields : public Drawing
{
protected:
    ZrDbObjectId post(ZrDbEntity* entity)
    {
        ZrDbObjectId id;
        EXPECT_EQ(zrdbPostToDb(entity, &database, true, &id), Zorv::eOk);
        return id;
    }
    // The text is posted empty and written afterwards, because it is zrdbWriteText() that turns
    // the typed codes into fields.
    ZrDbObjectId addText(const ZrString& typed)
    {
        const ZrDbObjectId id = post(new ZrDbText({0, 0, 0}, L"", {}, 1));
        const ZrDbObjectPointer<ZrDbText> text(id, ZrDb::kForWrite);
        EXPECT_EQ(zrdbWriteText(text, typed), Zorv::eOk);
        return id;
    }
    static std::string shown(ZrDbObjectId id)
    {
        const ZrDbObjectPointer<ZrDbText> text(id);
        return zr::toUtf8(text->textString());
    }
    // Names the object by its handle. For a handle 2A and the property Radius the code is
    // %<\ZrObjProp Object(%<\_ObjId 2A>%).Radius>%. The property may bring its format along, as in
    // Radius \f "%pr0".
    ZrString about(ZrDbObjectId id, const wchar_t* property)
    {
        return L"%<\\ZrObjProp Object(%<\\_ObjId " + id.handle().toString() + L">%)." + property + L">%";
    }
};

TEST_F(Fields, ShowWhatTheyStandFor)
{
    zrdbEditorHooks().variableText = [](const ZrString& name, const ZrString&, ZrString& text) {
        text = name == L"USERR1" ? L"0.375" : name == L"USERI1" ? L"3" : L"plan";
        // The answer counts only if this is true. For NOSUCH the text has been set to "plan" as
        // well, but false makes the field show "####".
        return name == L"DWGNAME" || name.starts_with(L"USER");
    };
    const ZrDbObjectId circle = post(new ZrDbCircle({1, 2, 0}, {0, 0, 1}, 2.5));
    // Some answers worked out: 8 * 0.375 is 3.0000 although the inner field alone would round to
    // 0, so formulas take the value and not what is shown. 13300 inches are 1108 feet and 4
    // inches. The area 2.5 * 2.5 * pi = 19.63495 is multiplied by 1000, and codes 44 and 46 choose
    // the comma for decimals and the point for thousands: 19.634,95.
    const struct {
        ZrString typed;
        const char* shown;
    } cases[] = {
        {L"no field: 50%<60>%", "no field: 50%<60>%"},
        {L"%<\\ZrVar DWGNAME", "%<\\ZrVar DWGNAME"}, // it doesn't end
        {L"File %<\\ZrVar DWGNAME>%!", "File plan!"},
        {L"%<\\ZrVar NOSUCH>%", "####"},
        {L"%<\\ZrVar USERR1 \\f \"%lu2%pr1%ps[+, m]\">%", "+0.4 m"},
        {L"%<\\ZrExpr 8*%<\\ZrVar USERR1 \\f \"%pr0\">%>%", "3.0000"},
        {L"%<\\ZrExpr 13300 \\f \"%lu4%pr4%th44\">%", "1,108'-4\""},
        {L"%<\\ZrVar USERI1 \\f \"%ps[Rev ,]\">%", "Rev 3"},
        {L"%<\\ZrVar DWGNAME \\f \"%tc1\">%", "PLAN"},
        {L"%<\\Exec rm>%", "####"},
        {L"r=" + about(circle, L"Radius") + L", d=" + about(circle, L"Diameter \\f \"%lu2%pr1\""),
         "r=2.5000, d=5.0"},
        {about(circle, L"Center \\f \"%lu2%pr0\""), "1,2,0"},
        {about(circle, L"Center.Y \\f \"%lu2%pr1\"") + about(circle, L"Radius.Y"), "2.0####"},
        {about(circle, L"Area \\f \"%lu2%pr2%ps[A=, m2]%ct8[1000]%ds44%th46\""), "A=19.634,95 m2"},
        {about(circle, L"layer \\f \"%tc2\""), "0"},
        {about(circle, L"TextString"), "####"},
        {about(circle, L"Layout"), "Model"},
        {about(post(new ZrDbLine({0, 0, 0}, {2, 1, 0})), L"Area"), "####"},
        {L"%<\\ZrObjProp Object(%<\\_ObjId 0>%).Area>%", "####"},
    };
    for (const auto& [typed, expected] : cases) {
        const ZrDbObjectId id = addText(typed);
        EXPECT_EQ(shown(id), expected);
        const ZrDbObjectPointer<ZrDbText> text(id);
        // What was typed must come back unchanged, also where the answer is "####" or the code
        // doesn't end.
        EXPECT_EQ(zr::toUtf8(zrdbTypedText(text)), zr::toUtf8(typed));
    }
    // The hooks are shared by the whole program, so the function set above mustn't stay for other
    // tests.
    zrdbEditorHooks().variableText = nullptr;
}

TEST_F(Fields, AreWrittenAnewUntilSomebodyWritesAnotherText)
{
    const ZrDbObjectId circle = post(new ZrDbCircle({0, 0, 0}, {0, 0, 1}, 1));
    const ZrDbObjectId id = addText(about(circle, L"Radius \\f \"%lu2%pr0\""));
    // The pointer is a temporary, so the circle is closed again when the statement ends and the
    // evaluation can read it.
    const auto setRadius = [&](double radius) {
        ZrDbObjectPointer<ZrDbCircle>(circle, ZrDb::kForWrite)->setRadius(radius);
    };
    setRadius(7);
    // Changing the circle doesn't touch the text. It keeps its old answer until the fields are
    // evaluated.
    EXPECT_EQ(shown(id), "1");
    // From here on saving is the only occasion that evaluates. Regenerating therefore counts 0
    // texts, the first saving 1, and the second 0 because the answer is still 7.
    database.setFieldEval(FieldContext::Save);
    EXPECT_EQ(zrdbEvaluateFields(&database, FieldContext::Regenerate), 0);
    EXPECT_EQ(zrdbEvaluateFields(&database, FieldContext::Save), 1);
    EXPECT_EQ(shown(id), "7");
    EXPECT_EQ(zrdbEvaluateFields(&database, FieldContext::Save), 0);

    // Text set directly replaces the field for good, so the new radius 8 finds nothing to update.
    ZrDbObjectPointer<ZrDbText>(id, ZrDb::kForWrite)->setTextString(L"by hand");
    setRadius(8);
    EXPECT_EQ(zrdbEvaluateFields(id), 0);
    EXPECT_EQ(shown(id), "by hand");
    EXPECT_FALSE(ZrDbField::hasFields(ZrDbObjectPointer<ZrDbText>(id)));
}

// What the drawing rounds where it shows it, also once the object has stayed in another drawing.
TEST_F(Fields, FormulasCalculateWithExactValues)
{
    // With no decimals the radius 1/3 would be shown as 0 and the angle 26.565 as 27. Formulas
    // that took these would give 0 and 2700 instead of 1000 and 2657.
    database.setLuprec(0);
    database.setAuprec(0);
    const ZrDbObjectId circle = post(new ZrDbCircle({0, 0, 0}, {0, 0, 1}, 1.0 / 3)),
                       line = post(new ZrDbLine({0, 0, 0}, {2, 1, 0}));
    // The last formula squares the inner result -3 as one value and gives 9. Pasted in as letters,
    // "-3^2" could be read as -9.
    const ZrDbObjectId text = addText(L"%<\\ZrExpr 3000*" + about(circle, L"Radius") + L">% %<\\ZrExpr 100*" +
                                      about(line, L"Angle") + L">% %<\\ZrExpr %<\\ZrExpr 0-3>%^2>%");
    EXPECT_EQ(shown(text), "1000 2657 9");

    ZrDbDatabase* made = nullptr;
    ZrDbObjectIdArray alone;
    // Neither the circle nor the line is named, yet their exact values must still be at hand when
    // the copy is evaluated.
    alone.append(text);
    ASSERT_EQ(database.wblock(made, alone, {}), Zorv::eOk);
    // The new database belongs to the caller of wblock(), so it is given an owner at once.
    const std::unique_ptr<ZrDbDatabase> other(made);
    ZrDbQuickSpaceIterator walk;
    walk.setSpace(other->modelSpaceId());
    zrdbEvaluateFields(other.get(), FieldContext::Demand);
    EXPECT_EQ(shown(walk.currentStub()), "1000 2657 9");
}

// A road that rises by 1 in 2 has a slope of 50 %, also where surveyors count in gon.
TEST_F(Fields, FormulasKnowTheUnitOfAngles)
{
    constexpr std::int16_t degrees = 0, grads = 2, radians = 3;
    const ZrString angle = about(post(new ZrDbLine({0, 0, 0}, {2, 1, 0})), L"Angle");
    // The line has the angle atan(1/2), so 100 * TAN is 50. The second formula is the sine of 2a -
    // |a| = a, squared: 1/5. It comes out right only if products, ABS and differences of angles
    // keep their unit.
    const ZrDbObjectId text = addText(L"%<\\ZrExpr 100*TAN(" + angle + L")>% %<\\ZrExpr SIN(2*" + angle +
                                      L"-ABS(" + angle + L"))^2>%");
    for (const std::int16_t units : {degrees, grads, radians}) {
        database.setAunits(units);
        zrdbEvaluateFields(&database, FieldContext::Demand);
        EXPECT_EQ(shown(text), "50.0000 0.2000") << units;
    }
}

TEST_F(Fields, TextsThatRepeatOneAnotherHaveNoAnswer)
{
    const ZrDbObjectId first = addText(L"a"), second = addText(L"b" + about(first, L"TextString"));
    EXPECT_EQ(shown(second), "ba");
    // This closes the circle: first now asks for second, which already asks for first. The
    // property is written in small letters here, which must find the same one.
    zrdbWriteText(ZrDbObjectPointer<ZrDbText>(first, ZrDb::kForWrite), L"a" + about(second, L"textstring"));
    EXPECT_EQ(shown(first), "a####");
    // second still has to learn of the circle, since only first was written anew.
    zrdbEvaluateFields(&database, FieldContext::Demand);
    EXPECT_EQ(shown(second), "b####");
}

TEST_F(Fields, StayWhereAnEditLeavesThemAlone)
{
    const ZrDbObjectId circle = post(new ZrDbCircle({0, 0, 0}, {0, 0, 1}, 1));
    const ZrString radius = about(circle, L"Radius \\f \"%lu2%pr0\"");
    const ZrDbObjectId id = addText(radius + L" to " + radius + L" m");
    // The cases build on one another, each editing what the one before has left. A field stays if
    // its answer stands untouched in the edited text. In the third case the first 1 becomes a 2,
    // so that field turns into plain text while the other one stays.
    const struct {
        const wchar_t* edited;
        ZrString typed;
    } cases[] = {
        {L"1 to 1 mm", radius + L" to " + radius + L" mm"},
        {L"from 1 to 1 mm", L"from " + radius + L" to " + radius + L" mm"},
        {L"from 2 to 1 mm", L"from 2 to " + radius + L" mm"},
        {L"none", L"none"},
    };
    for (const auto& [edited, typed] : cases) {
        const ZrDbObjectPointer<ZrDbText> text(id, ZrDb::kForWrite);
        EXPECT_EQ(zrdbWriteEditedText(text, edited), Zorv::eOk);
        EXPECT_EQ(zr::toUtf8(zrdbTypedText(text)), zr::toUtf8(typed));
        EXPECT_EQ(text->textString(), edited);
    }
}

TEST_F(Fields, StayInParagraphsOfWhichOnlySizesChange)
{
    const ZrString radius = about(post(new ZrDbCircle({0, 0, 0}, {0, 0, 1}, 1)), L"Radius \\f \"%lu2%pr0\"");
    const ZrDbObjectId id = post(new ZrDbMText);
    // Heights and widths may change around the field. Another answer, another letter after it, a
    // colour or a missing answer makes the whole text plain, even where the 1 itself is still
    // there.
    const struct {
        const wchar_t* written;
        ZrString typed;
    } cases[] = {
        {L"\\W0.5x;{\\H8;r}\\H0.5x; 1 m", L"\\W0.5x;{\\H8;r}\\H0.5x; " + radius + L" m"},
        {L"{r} \\H3;1 m\\H2;", L"{r} \\H3;" + radius + L" m\\H2;"},
        {L"{\\H4;r} 2 m", L"{\\H4;r} 2 m"},
        {L"{\\H4;r} 1 mm", L"{\\H4;r} 1 mm"},
        {L"{\\H4;r} 1 \\C1;m", L"{\\H4;r} 1 \\C1;m"},
        {L"{\\H4;r}", L"{\\H4;r}"},
    };
    for (const auto& [written, typed] : cases) {
        const ZrDbObjectPointer<ZrDbMText> text(id, ZrDb::kForWrite);
        // Unlike in the test before, each case starts from the same text with its field.
        ASSERT_EQ(zrdbWriteText(text, L"{\\H4;r} " + radius + L" m"), Zorv::eOk);
        text->setContents(written);
        EXPECT_EQ(zr::toUtf8(zrdbTypedText(text)), zr::toUtf8(typed));
    }
}

// Each backslash that is typed there stands in the text as two.
TEST_F(Fields, CanBeTypedIntoParagraphs)
{
    auto* const made = new ZrDbMText;
    const ZrDbObjectId id = post(made);
    const ZrDbObjectPointer<ZrDbMText> text(id, ZrDb::kForWrite);
    ZrString typed =
        L"C:\\a " + about(post(new ZrDbCircle({0, 0, 0}, {0, 0, 1}, 1)), L"Radius \\f \"%lu2%pr0\"");
    // This doubles the backslashes of the field code too. The field must still be recognised and
    // show 1, while the path keeps its doubled backslash in the contents.
    typed.replaceAll(L"\\", L"\\\\");
    EXPECT_EQ(zrdbWriteEditedText(text, typed), Zorv::eOk);
    EXPECT_EQ(text->contents(), L"C:\\\\a 1");
}

TEST_F(Fields, GoAlongIntoFilesAndCopies)
{
    addText(about(post(new ZrDbCircle({0, 0, 0}, {0, 0, 1}, 1)), L"Radius \\f \"%lu2%pr0\""));
    std::vector<std::unique_ptr<ZrDbDatabase>> results = throughFiles(database);
    ZrDbDatabase* other = nullptr;
    ASSERT_EQ(database.wblock(other), Zorv::eOk);
    results.emplace_back(other);

    // Each copy gets radius 9 while the original stays at 1. A 9 in the text proves that its field
    // follows the circle of its own drawing.
    for (const auto& each : results) {
        ZrDbObjectId text;
        ZrDbQuickSpaceIterator walk;
        // The drawing holds one circle and one text, so whatever doesn't open as a circle is the
        // text.
        for (walk.setSpace(each->modelSpaceId()); walk.currentStub(); walk.nextStub())
            if (const ZrDbObjectPointer<ZrDbCircle> circle(walk.currentStub(), ZrDb::kForWrite); circle)
                circle->setRadius(9);
            else
                text = walk.currentStub();
        EXPECT_EQ(zrdbEvaluateFields(each.get(), FieldContext::Open), 1);
        EXPECT_EQ(shown(text), "9");
    }
}

TEST_F(Fields, TextsOfParagraphsShowTheirAnswersAsTheyAre)
{
    // Despite its name this is a text. Its backslash and braces would be formatting in a
    // paragraph, so the answer has to be protected there, while \A1; and \P around it keep their
    // effect.
    const ZrDbObjectId layer = addText(L"C:\\Plans{1}");
    const ZrDbObjectId id = post(new ZrDbMText);
    const ZrDbObjectPointer<ZrDbMText> text(id, ZrDb::kForWrite);
    EXPECT_EQ(zrdbWriteText(text, L"\\A1;In " + about(layer, L"TextString") + L"\\PDone"), Zorv::eOk);
    EXPECT_EQ(zr::toUtf8(text->text()), "In C:\\Plans{1}\nDone");
}

TEST_F(Fields, ShowInTextsWhatAModuleHasMadeOfThem)
{
    const ZrDbObjectId id = addText(L"old");
    {
        const ZrDbObjectPointer<ZrDbText> text(id, ZrDb::kForWrite);
        ZrDbField field;
        field.setFieldCode(L"%<\\ZrExpr 2*3 \\f \"%lu2%pr0\">%", &database);
        field.evaluate(text.object());
        // The field was built and evaluated apart from the drawing; this call brings its answer 6
        // into the text. The two refused calls after it, without a field and with a circle, must
        // leave that answer alone.
        EXPECT_EQ(zredTextFieldModified(text.object(), &field, 0), Zorv::eOk);
        EXPECT_EQ(zredTextFieldModified(text.object(), nullptr, 0), Zorv::eBadArgument);
        ZrDbCircle circle;
        EXPECT_EQ(zredTextFieldModified(&circle, &field, 0), Zorv::eNotThatClass);
    }
    EXPECT_EQ(shown(id), "6");
}
