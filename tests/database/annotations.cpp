// Annotative objects: as large on the sheet at every scale.
#include "database/annotative_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMText.h"
#include "geometry/matrices.h"
#include "through_files.h"

// Gives the tests short ways to make objects annotative, to add scales to them and to show the
// drawing at a scale. Sizes are compared in units of the model: at 1:10, a text that is 2.5 high
// at 1:1 has to be 25 high to look the same on the sheet.
class Annotations : public Drawing
{
protected:
    // The caller owns the scale it gets. Most use it at once without a check, so the name has to
    // be one that the drawing's collection has.
    std::unique_ptr<ZrDbAnnotationScale> scale(const wchar_t* name, ZrDbDatabase* from = nullptr)
    {
        const auto* const scales = (from ? from : &database)
                                       ->objectContextManager()
                                       ->contextCollection(zrdbAnnotationScaleCollectionName());
        return std::unique_ptr<ZrDbAnnotationScale>(ZrDbAnnotationScale::cast(scales->getContext(name)));
    }
    void show(const wchar_t* name, ZrDbDatabase* from = nullptr)
    {
        ZrDbDatabase& drawing = from ? *from : database;
        // The scale is set first, because the next step reads it back from the drawing.
        EXPECT_EQ(drawing.setCannoscale(scale(name, from).get()), Zorv::eOk);
        zrdbShowAnnotationsAt(&drawing, drawing.cannoscaleId());
    }
    void addScale(ZrDbObjectId id, const wchar_t* name)
    {
        // The object is opened for writing here, so callers have to close their own pointers to it
        // before.
        const ZrDbObjectPointer<ZrDbObject> object(id, ZrDb::kForWrite);
        EXPECT_EQ(ZrDbObjectContextPE::getObjectContextPE(object)->addContext(
                      object, zrdbAnnotationScaleCollectionName(), scale(name).get()),
                  Zorv::eOk);
    }
    ZrDbObjectId post(ZrDbEntity* entity)
    {
        ZrDbObjectId id;
        // From here on the drawing owns the entity. Tests may go on reading through their plain
        // pointer as long as the database lives.
        EXPECT_EQ(zrdbPostToDb(entity, &database, true, &id), Zorv::eOk);
        return id;
    }
    ZrDbObjectId addText(const ZrGePoint3d& at, double height)
    {
        const ZrDbObjectId id = post(new ZrDbText(at, L"Door", {}, height));
        const ZrDbObjectPointer<ZrDbText> text(id, ZrDb::kForWrite);
        // Becoming annotative gives the text the scale that is current, and height is its size at
        // that one.
        EXPECT_EQ(ZrDbAnnotativeObjectPE::of(text)->setAnnotative(text, true), Zorv::eOk);
        return id;
    }
    // Place and height of the only text.
    static std::vector<double> textOf(ZrDbDatabase& drawing)
    {
        // Without an annotative text the result is empty, so a comparison fails instead of reading
        // from an object that isn't there.
        ZrDbObjectIdArray all;
        zrdbGetAnnotativeEntities(&drawing, all);
        const ZrDbObjectPointer<ZrDbText> text(all.isEmpty() ? ZrDbObjectId() : all[0]);
        return text ? std::vector{text->position().x, text->position().y, text->height()}
                    : std::vector<double>();
    }
};

using Numbers = std::vector<double>;

TEST_F(Annotations, TextsHaveAPlaceAndASizeAtEachOfTheirScales)
{
    const ZrDbObjectId id = addText({1, 1, 0}, 2.5);
    addScale(id, L"1:2");
    show(L"1:2");
    // A new scale takes over the place and multiplies the height: 2.5 * 2 = 5.
    EXPECT_EQ(textOf(database), (Numbers{1, 1, 5}));
    {
        const ZrDbObjectPointer<ZrDbText> text(id, ZrDb::kForWrite);
        text->setPosition({4, 1, 0}); // at this scale alone
    }
    show(L"1:10"); // it hasn't got that one
    // For a scale that the text lacks, it stays as it was shown last, here as at 1:2.
    EXPECT_EQ(textOf(database), (Numbers{4, 1, 5}));
    show(L"1:1");
    EXPECT_EQ(textOf(database), (Numbers{1, 1, 2.5}));
    {
        const ZrDbObjectPointer<ZrDbText> text(id, ZrDb::kForWrite);
        // Unlike setPosition, a transformation moves the text at all its scales. At 1:2, which
        // isn't shown now, 4,1 becomes 4,11.
        text->transformBy(ZrGeMatrix3d::translation({0, 10, 0})); // the whole object
    }
    show(L"1:2");
    EXPECT_EQ(textOf(database), (Numbers{4, 11, 5}));

    const ZrDbObjectPointer<ZrDbText> text(id, ZrDb::kForWrite);
    // The last argument decides about scales that the text lacks: with false it is hidden, and
    // with true, as in the next test, the nearest one may be shown.
    EXPECT_EQ(zrdbAnnotationView(*text, scale(L"1:10")->uniqueIdentifier(), false), AnnotationView::Hidden);
    EXPECT_EQ(ZrDbAnnotativeObjectPE::of(text)->setAnnotative(text, false), Zorv::eOk);
    EXPECT_FALSE(zrdbHasAnnotativeEntities(&database));
}

// Sheets are finished while the model goes on being used at other scales.
TEST_F(Annotations, ViewsWhoseScaleATextLacksShowTheNearestOneWhateverTheModelShows)
{
    // With the two scales added below, the text is 1, 4 or 50 high, so its height tells which of
    // them was chosen.
    const ZrDbObjectId id = addText({1, 1, 0}, 1);
    addScale(id, L"1:4");
    addScale(id, L"1:50");
    // 1:100 is one that the text lacks, and 1:1 comes twice, to see it again after the others were
    // shown.
    for (const wchar_t* const inModel : {L"1:1", L"1:4", L"1:50", L"1:100", L"1:1"}) {
        show(inModel);
        const ZrDbObjectPointer<ZrDbText> text(id);
        // Nearest is meant as a ratio. For 1:20 that is 20 / 4 = 5 against 50 / 20 = 2.5, so 1:50
        // wins, although 4 is closer to 20 than 50 is. For 1:2 both neighbours are twice as far,
        // and the larger one, 4, is taken.
        for (const auto& [name, height] :
             {std::pair{L"2:1", 1}, {L"1:2", 4}, {L"1:5", 4}, {L"1:10", 4}, {L"1:20", 50}, {L"1:100", 50}}) {
            const ZrDbObjectId view = scale(name)->uniqueIdentifier();
            const bool isOther = zrdbAnnotationView(*text, view, true) == AnnotationView::Otherwise;
            // A copy is made just where the view needs another look than the model has at the
            // moment; otherwise the text itself is measured. The copy belongs to the caller and
            // isn't in the drawing.
            const std::unique_ptr<ZrDbEntity> copy = isOther ? zrdbCopyAtScale(*text, view) : nullptr;
            EXPECT_EQ((copy ? ZrDbText::cast(copy.get()) : text.object())->height(), height)
                << zr::toUtf8(name) << " while the model shows " << zr::toUtf8(inModel);
        }
    }
}

TEST_F(Annotations, ScalesOfTextsSurviveFilesAndCopies)
{
    addScale(addText({1, 1, 0}, 2.5), L"1:50");
    std::vector<std::unique_ptr<ZrDbDatabase>> results = throughFiles(database);
    ZrDbDatabase* other = nullptr;
    ZrDbObjectIdArray all;
    zrdbGetAnnotativeEntities(&database, all);
    // wblock hands over a new database, which goes into results to be deleted with those from the
    // files.
    ASSERT_EQ(database.wblock(other, all, {}), Zorv::eOk);
    results.emplace_back(other);
    for (const auto& each : results) {
        EXPECT_TRUE(zrdbHasAnnotativeEntities(each.get()));
        show(L"1:50", each.get());
        // 2.5 * 50 = 125.
        EXPECT_EQ(textOf(*each), (Numbers{1, 1, 125}));
        // The two are 1:50 and the 1:1 that the text got when it became annotative.
        EXPECT_EQ(zrdbGetReferencedScales(each.get()).length(), 2);
    }
}

TEST_F(Annotations, ReferencesGrowWithTheirAttributesRoundTheirPlace)
{
    auto* const block = new ZrDbBlockTableRecord;
    ASSERT_EQ(block->setName(L"Mark"), Zorv::eOk);
    ZrDbObjectId blockId;
    {
        const ZrDbObjectPointer<ZrDbBlockTable> blocks(database.tableId(SymbolKind::Block), ZrDb::kForWrite);
        ASSERT_EQ(blocks->add(blockId, block), Zorv::eOk);
        // It is the block that is made annotative; its references just get scales.
        ZrDbAnnotativeObjectPE::of(block)->setAnnotative(block, true);
        block->close();
    }
    show(L"1:2");
    auto* const made = new ZrDbBlockReference({10, 0, 0}, blockId);
    auto* const attribute = new ZrDbAttribute;
    attribute->setTag(L"NO");
    attribute->setTextString(L"7");
    attribute->setHeight(1);
    attribute->setPosition({11, 0, 0});
    made->appendAttribute(attribute);
    const ZrDbObjectId id = post(made);
    addScale(id, L"1:2");
    addScale(id, L"1:10");
    // Gives the reference's own factor, where its block has 1,0,0, and the place and height of the
    // attribute. Block and attribute have to stay together: 10 + 1 * 2 = 12 at 1:2, and 10 + 1 *
    // 10 = 20 at 1:10.
    const auto seen = [&] {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        const ZrDbAttribute& its = *reference->attributeAt(0);
        return Numbers{reference->blockScale().sx, (reference->blockTransform() * ZrGePoint3d(1, 0, 0)).x,
                       its.position().x, its.height()};
    };
    // The factor remains 1, as the user set it, while the transformation includes the annotation
    // scale.
    EXPECT_EQ(seen(), (Numbers{1, 12, 12, 2}));
    show(L"1:10");
    EXPECT_EQ(seen(), (Numbers{1, 20, 20, 10}));
}

TEST_F(Annotations, NewScalesComeToObjectsOfTheOldOneAsTheUserWantsIt)
{
    addText({1, 1, 0}, 1);
    const ZrDbObjectId from = scale(L"1:1")->uniqueIdentifier(), to = scale(L"1:4")->uniqueIdentifier();
    const auto count = [&] { return zrdbGetReferencedScales(&database).length(); };
    // The counts are of scales in use: 1 means that the text still has its first scale alone, and
    // 2 that 1:4 was added.
    zrdbAnnoAutoScale(&database, from, to, {}, AutoScale::Off);
    EXPECT_EQ(count(), 1);
    // The list names the text's own layer. NotHidden passes over objects on such layers;
    // NotLocked, below, doesn't mind them and adds the scale.
    zrdbAnnoAutoScale(&database, from, to, {database.layerZero()}, AutoScale::NotHidden);
    EXPECT_EQ(count(), 1);
    zrdbAnnoAutoScale(&database, from, to, {database.layerZero()}, AutoScale::NotLocked);
    EXPECT_EQ(count(), 2);
}

// Letters and arrowheads grow with the scale; what is measured or pointed to stays.
TEST_F(Annotations, DimensionsAndNotesGrowAroundWhatTheyAreAbout)
{
    auto* const dimension = new ZrDbAlignedDimension;
    dimension->setXLine1Point({0, 0, 0});
    dimension->setXLine2Point({100, 0, 0});
    dimension->setDimLinePoint({50, 10, 0});
    auto* const note = new ZrDbMLeader;
    ZrDbMText text;
    text.setTextHeight(2);
    text.setLocation({12, 20, 0});
    text.setContents(L"Oak");
    note->setMText(text);
    // The line ends at 10,20 beside the text and has its tip at 0,0.
    note->setLeaders({{{10, 20, 0}, {1, 0, 0}, {{{0, 0, 0}}}}});
    auto* const leader = new ZrDbLeader;
    leader->appendVertex({0, 0, 0});
    leader->appendVertex({30, 30, 0});
    auto* const tolerance = new ZrDbFcf;
    tolerance->setText(L"0.1");
    std::vector<ZrDbObjectId> ids;
    // The order matters: further down, ids[0] is taken for the dimension, ids[1] for the note and
    // ids[2] for the leader.
    for (ZrDbEntity* const each : std::initializer_list<ZrDbEntity*>{dimension, note, leader, tolerance}) {
        const ZrDbObjectId id = post(each);
        ids.push_back(id);
        const ZrDbObjectPointer<ZrDbEntity> open(id, ZrDb::kForWrite);
        EXPECT_EQ(ZrDbAnnotativeObjectPE::of(open)->setAnnotative(open, true), Zorv::eOk);
        // Closed early because addScale opens the same object for writing.
        open->close();
        addScale(id, L"1:10");
    }
    const auto letters = [&](const ZrDbDimension& from) { return from.textObject()->textHeight(); };
    // Taken while 1:1 is shown, as the measure for all heights after it.
    const double onSheet = letters(*dimension);
    show(L"1:10");
    EXPECT_NEAR(letters(*dimension), onSheet * 10, 1e-9);
    EXPECT_EQ(dimension->measurement(), 100);
    EXPECT_EQ(note->mtext()->textHeight(), 20);
    // The distance to the end of the line grows, not the coordinate: 10 + (12 - 10) * 10 = 30.
    EXPECT_EQ(note->mtext()->location(), ZrGePoint3d(30, 20, 0)) << "from the end of the line";
    // The tip points at something in the model and stays there.
    EXPECT_EQ(note->leaders()[0].lines[0][0], ZrGePoint3d());
    {
        const ZrDbObjectPointer<ZrDbAlignedDimension> open(ids[0], ZrDb::kForWrite);
        EXPECT_EQ(open->setDimLinePoint({50, 40, 0}), Zorv::eOk); // at this scale alone
        const ZrDbObjectPointer<ZrDbLeader> line(ids[2], ZrDb::kForWrite);
        // The leader's vertex, too, is moved at 1:10 alone; in the files it has to be at 30,30
        // again for 1:1.
        EXPECT_EQ(line->setVertexAt(1, {60, 60, 0}), Zorv::eOk);
    }
    const std::unique_ptr<ZrDbEntity> other =
        zrdbCopyAtScale(*dimension, scale(L"1:1")->uniqueIdentifier()); // for another viewport
    ASSERT_TRUE(other);
    EXPECT_NEAR(letters(*ZrDbDimension::cast(other.get())), onSheet, 1e-9);
    // The copy for 1:1 has the old place of the line, 10, and not the 40 set at 1:10.
    EXPECT_EQ(ZrDbAlignedDimension::cast(other.get())->dimLinePoint(), ZrGePoint3d(50, 10, 0));

    for (const auto& each : throughFiles(database)) {
        show(L"1:1", each.get());
        ZrDbObjectId same;
        // Ids hold within one database, so the objects are found again by their handles, which the
        // files keep.
        ASSERT_EQ(each->getZrDbObjectId(same, false, ids[0].handle()), Zorv::eOk);
        const ZrDbObjectPointer<ZrDbAlignedDimension> open(same);
        EXPECT_EQ(open->dimLinePoint(), ZrGePoint3d(50, 10, 0));
        EXPECT_NEAR(letters(*open), onSheet, 1e-9);
        ASSERT_EQ(each->getZrDbObjectId(same, false, ids[1].handle()), Zorv::eOk);
        // At 1:1 the text is back at 12, though the drawing was saved while showing it at 30.
        EXPECT_NEAR(ZrDbObjectPointer<ZrDbMLeader>(same)->mtext()->location().x, 12, 1e-9);
        ASSERT_EQ(each->getZrDbObjectId(same, false, ids[2].handle()), Zorv::eOk);
        EXPECT_EQ(ZrDbObjectPointer<ZrDbLeader>(same)->vertexAt(1), ZrGePoint3d(30, 30, 0));
    }
}

TEST_F(Annotations, NotesAndDimensionsKeepTheirSizeWhenTheyBecomeAnnotativeAndFixedAgain)
{
    show(L"1:10");
    auto* const note = new ZrDbMLeader;
    ZrDbMText text;
    text.setTextHeight(20);
    text.setLocation({30, 20, 0});
    text.setContents(L"Oak");
    note->setMText(text);
    note->setLeaders({{{10, 20, 0}, {1, 0, 0}, {{{0, 0, 0}}}}});
    const ZrDbObjectId id = post(note);
    // The pointer closes at the end of each call, so that addScale can open the note afterwards.
    const auto become = [&](bool isAnnotative) {
        const ZrDbObjectPointer<ZrDbMLeader> open(id, ZrDb::kForWrite);
        EXPECT_EQ(ZrDbAnnotativeObjectPE::of(open)->setAnnotative(open, isAnnotative), Zorv::eOk);
    };
    const auto seen = [&] { return Numbers{note->mtext()->textHeight(), note->mtext()->location().x}; };
    become(true);
    // The size given in the model is taken as that of the current scale, 1:10, and nothing jumps.
    EXPECT_EQ(seen(), (Numbers{20, 30}));
    addScale(id, L"1:1");
    show(L"1:1");
    // At 1:1 that is a tenth: 20 / 10 = 2 high, and 10 + 20 / 10 = 12 for the place.
    EXPECT_EQ(seen(), (Numbers{2, 12}));
    become(false);
    // Fixed again, the note keeps the size it was shown at last, not the 20 it began with.
    EXPECT_EQ(seen(), (Numbers{2, 12}));

    show(L"1:10");
    auto* const dimension = new ZrDbAlignedDimension; // as large in the model as many programs draw them
    dimension->setXLine2Point({100, 0, 0});
    dimension->setDimLinePoint({50, 10, 0});
    const ZrDbObjectPointer<ZrDbAlignedDimension> open(post(dimension), ZrDb::kForWrite);
    ASSERT_EQ(open->setVariable(L"DIMTXT", 25.0), Zorv::eOk);
    EXPECT_EQ(ZrDbAnnotativeObjectPE::of(open)->setAnnotative(open, true), Zorv::eOk);
    // 25 is the height in the model already. If it were taken for the height on the sheet, the
    // text would be 250 high here.
    EXPECT_NEAR(open->textObject()->textHeight(), 25, 1e-9);
    EXPECT_EQ(ZrDbAnnotativeObjectPE::of(open)->setAnnotative(open, false), Zorv::eOk);
    EXPECT_NEAR(open->textObject()->textHeight(), 25, 1e-9);
}

// The room that a text takes in a hatch is as large as the text, at each scale.
TEST_F(Annotations, HatchesLeaveRoomForTextsAsTheyAreSeen)
{
    const ZrDbObjectId text = addText({10, 10, 0}, 2);
    addScale(text, L"1:4");
    auto* const hatch = new ZrDbHatch;
    hatch->setPattern(ZrDbHatch::kPreDefined, L"SOLID");
    hatch->appendLoop(ZrDbHatch::kExternal, {{0, 0}, {90, 0}, {90, 90}, {0, 90}}, {});
    // Ties the hatch to the text, from which the room in it is made.
    hatch->setAssociative(true);
    const ZrDbObjectId id = post(hatch);
    {
        const ZrDbObjectPointer<ZrDbHatch> open(id, ZrDb::kForWrite);
        ASSERT_EQ(open->appendLoop(ZrDbHatch::kTextIsland, ZrDbObjectIdArray{text}), Zorv::eOk);
        // Works out the room from the text before the hatch gets its scales.
        open->evaluateHatch();
        EXPECT_EQ(ZrDbAnnotativeObjectPE::of(open)->setAnnotative(open, true), Zorv::eOk);
    }
    addScale(id, L"1:4");
    double area = 0, larger = 0;
    ASSERT_EQ(hatch->getArea(area), Zorv::eOk);
    const std::unique_ptr<ZrDbEntity> seen = zrdbCopyAtScale(*hatch, scale(L"1:4")->uniqueIdentifier());
    ASSERT_TRUE(seen);
    ASSERT_EQ(ZrDbHatch::cast(seen.get())->getArea(larger), Zorv::eOk);
    // What is missing from the square of 90 is the room for the text. At 1:4 the text is four
    // times as wide and as high, so the room is 4 * 4 = 16 times as large.
    EXPECT_NEAR(90 * 90 - larger, 16 * (90 * 90 - area), 1e-6);
}

TEST_F(Annotations, PatternsOfHatchesGrowWithTheirDashes)
{
    auto* const hatch = new ZrDbHatch;
    hatch->appendLoop(ZrDbHatch::kExternal, {{0, 0}, {90, 0}, {90, 90}, {0, 90}}, {});
    // One family of lines with dashes of 2 and gaps of 1, which are written as negative lengths.
    hatch->impHatch()->lines = {{.baseX = 1, .offsetY = 3, .dashes = {2, -1}}};
    const ZrDbObjectId id = post(hatch);
    {
        const ZrDbObjectPointer<ZrDbHatch> open(id, ZrDb::kForWrite);
        EXPECT_EQ(ZrDbAnnotativeObjectPE::of(open)->setAnnotative(open, true), Zorv::eOk);
    }
    addScale(id, L"1:4");
    const std::unique_ptr<ZrDbEntity> seen = zrdbCopyAtScale(*hatch, scale(L"1:4")->uniqueIdentifier());
    ASSERT_TRUE(seen);
    const ZrGiHatchPattern::Line& line = ZrDbHatch::cast(seen.get())->impHatch()->lines[0];
    // All lengths are multiplied by 4, the gaps with their sign: -1 becomes -4.
    EXPECT_EQ((Numbers{line.baseX, line.offsetY, line.dashes[0], line.dashes[1]}), (Numbers{4, 12, 8, -4}));
}

TEST_F(Annotations, OnSheetsStayAsLargeAsTheyAre)
{
    auto* const text = new ZrDbText({1, 1, 0}, L"Title", {}, 5);
    {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> sheet(database.paperSpaceId(), ZrDb::kForWrite);
        // In paper space and not in the model, unlike what post does in the other tests.
        ASSERT_EQ(sheet->appendZrDbEntity(text), Zorv::eOk);
    }
    show(L"1:10");
    EXPECT_EQ(ZrDbAnnotativeObjectPE::of(text)->setAnnotative(text, true), Zorv::eOk);
    // addScale below opens the text for writing, so it is closed first.
    text->close();
    // Even for a scale that it hasn't got, a text on a sheet is neither hidden nor replaced.
    EXPECT_EQ(zrdbAnnotationView(*text, scale(L"1:1")->uniqueIdentifier(), false), AnnotationView::AsItIs);
    addScale(text->objectId(), L"1:10");
    show(L"1:10");
    // On the sheet nothing is multiplied: in the model, 5 would have become 50 at 1:10 if it was
    // set at 1:1.
    EXPECT_EQ(text->height(), 5);
}
