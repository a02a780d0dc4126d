/*
 * Turns meshes into solids or surfaces in two ways. The commands ask in a dialog, once for all
 * selected meshes, and put each new body in its mesh's place in the drawing. Without a question,
 * SMOOTHMESHCONVERT settles the look, only a shape comes back and the drawing stays as it was.
 * Both ways end in convertedMesh, which chooses between solid and surface. Faces and meshes of the
 * old kinds are first joined to a temporary mesh and then converted flat.
 */
#include "surfaces/mesh_conversion.h"

#include <algorithm>

#include "application/say.h"
#include "database/drawing_faces.h"
#include "database/open_objects.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbPolyFaceMesh.h"
#include "database/ZrDbPolygonMesh.h"
#include "modeler/mesh.h"
#include "modeler/surface.h"
#include "pal/View.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "surfaces/bodies.h"
#include "surfaces/message_names.h"
#include "throat/command_processors.h"
#include "throat/CommandStack.h"
#include "ui/QnHostTaskDialog.h"
#include "variables/system_variables.h"

namespace
{
// showDialog gives these numbers back and the callback enables by them, so they must be the
// buttons' ids in the loaded dialog.
constexpr int leaveMeshes = 1001, makeSmooth = 1002, makeFlat = 1003; // buttons

// Who never wants to be asked again doesn't want them converted.
bool zrDisableMeshConversionOptionsCallback(IQnHostActiveTaskDialog* dialog,
                                            const QnHostTaskDialogEventArgs& event, long long)
{
    // Other events change nothing. A tick turns both converting buttons off, and taking it away
    // turns them on again.
    if (event.getNotification() == QnHostTaskDialogEventArgs::kVerificationClicked)
        for (const int button : {makeSmooth, makeFlat})
            dialog->enableButton(button, !event.getVerificationFlagChecked());
    return false;
}

int zrShowMeshConversionTaskDialogForCurrentCommand()
{
    const CommandStack* const stack = GetCommandStack();
    const CommandStackItem* const running = stack ? stack->current() : nullptr;
    const ZrString command = running ? running->shownName() : ZrString();
    const QnHostTaskDialogKeyValue values[] = {{L"CommandName", command}};
    QnHostTaskDialog dialog;
    // A dialog that can't be loaded counts as cancelled, so nothing is converted without an
    // answer.
    if (!dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"ZrSubD.ConvertToKRN", values, 1))
        return UiButton::Cancel;
    dialog.setCallback(zrDisableMeshConversionOptionsCallback);
    return dialog.showDialog({});
}

bool isMesh(ZrDbObjectId id)
{
    return id.objectClass() && id.objectClass()->isDerivedFrom(ZrDbSubDMesh::desc());
}

struct MeshConversionLook {
    bool isSmooth = true, isOptimised = true;
};

std::unique_ptr<ZrDbEntity> convertedMesh(const ZrDbSubDMesh& mesh, eMeshConversionOption option,
                                          MeshConversionLook look)
{
    // With Solids, a mesh that isn't watertight leaves both null. With Either it becomes a
    // surface, but a watertight one that gives no solid isn't tried again as a surface.
    ZrDb3dSolid* solid = nullptr;
    ZrDbSurface* surface = nullptr;
    if (option != eMeshConversionOption::Surfaces && mesh.isWatertight())
        mesh.convertToSolid(look.isSmooth, look.isOptimised, solid);
    else if (option != eMeshConversionOption::Solids)
        mesh.convertToSurface(look.isSmooth, look.isOptimised, surface);
    return std::unique_ptr<ZrDbEntity>(solid ? static_cast<ZrDbEntity*>(solid) : surface);
}

// In the mesh's place, with its name and its properties.
bool convert(ZrDbObjectId id, eMeshConversionOption option, MeshConversionLook look)
{
    // Outlives the statement below, at whose end the mesh is closed again before reshape changes
    // it.
    std::unique_ptr<ZrDbEntity> made;
    if (const ZrDbObjectPointer<ZrDbSubDMesh> mesh(id); mesh)
        made = convertedMesh(*mesh, option, look);
    return made && reshape(id, *made);
}
} // namespace

MeshAnswer zrPromptAndConvertMeshesToSolidsOrSurfaces(std::vector<ZrDbObjectId>& objects,
                                                      eMeshConversionOption option)
{
    if (std::ranges::none_of(objects, isMesh))
        return MeshAnswer::GoOn;
    const int button = zrShowMeshConversionTaskDialogForCurrentCommand();
    if (button != leaveMeshes && button != makeSmooth && button != makeFlat)
        return MeshAnswer::Cancelled;
    // Converts while it sorts, which works because erase_if asks about each object just once. Take
    // Solids and a line, a closed mesh and an open one: the line and the new solid stay in the
    // list, the open mesh goes, and left is 1.
    const auto staysMesh = [&](ZrDbObjectId id) {
        return isMesh(id) &&
               (button == leaveMeshes || !convert(id, option, {.isSmooth = button == makeSmooth}));
    };
    const auto left = std::erase_if(objects, staysMesh);
    if (left > 0 && button != leaveMeshes)
        say(Message::MeshesNotConverted, static_cast<int>(left));
    return left > 0 ? MeshAnswer::LeftOut : MeshAnswer::GoOn;
}

std::vector<ZrDbObjectId> askWithoutMeshes(unsigned question, eMeshConversionOption option)
{
    for (;;) {
        std::vector<ZrDbObjectId> objects = askObjects(question);
        const MeshAnswer answer = zrPromptAndConvertMeshesToSolidsOrSurfaces(objects, option);
        if (answer == MeshAnswer::Cancelled)
            return {};
        // If all that was selected stayed meshes, the list is empty with LeftOut and the question
        // comes again. An empty selection gives GoOn and ends the loop.
        if (answer == MeshAnswer::GoOn || !objects.empty())
            return objects;
    }
}

static zr::SharedShape shapeOf(const ZrDbSubDMesh& mesh, eMeshConversionOption option,
                               MeshConversionLook look)
{
    // Never gets into the drawing. The cast below holds since convertedMesh makes only solids and
    // surfaces.
    const std::unique_ptr<ZrDbEntity> made = convertedMesh(mesh, option, look);
    return made ? static_cast<const ZrDbShapedEntity&>(*made).shape() : nullptr;
}

zr::SharedShape convertedShape(const ZrDbSubDMesh& mesh, eMeshConversionOption option)
{
    // 0 is smooth and optimised, 1 only smooth, 2 flat and optimised, 3 only flat. Other values
    // act like 0 here.
    const int setting = getSysVarInt(L"SMOOTHMESHCONVERT");
    return shapeOf(mesh, option,
                   {.isSmooth = setting != 2 && setting != 3, .isOptimised = setting != 1 && setting != 3});
}

void printSmoothMeshConvertInfo()
{
    // In the order of the setting's values, as convertedShape reads them.
    constexpr unsigned looks[] = {Message::SmoothAndOptimised, Message::SmoothOnly, Message::FlatAndOptimised,
                                  Message::FlatOnly};
    const int setting = getSysVarInt(L"SMOOTHMESHCONVERT");
    if (setting >= 0 && setting < static_cast<int>(std::size(looks)))
        say(Message::MeshesBecomeNow, rcCoreMsg(looks[setting]));
}

double lostWidth(const ZrDbEntity& mesh, const zr::Shape& made)
{
    ZrDbExtents drawn;
    if (!mesh.isKindOf(ZrDbSubDMesh::desc()) || mesh.getGeomExtents(drawn) != Zorv::eOk)
        return 0;
    const ZrGeVector3d before = drawn.maxPoint() - drawn.minPoint(),
                       now = made.box().maxPoint() - made.box().minPoint();
    // An axis along which the mesh is flat has no width to lose and would divide by almost
    // nothing.
    const double flat = 1e-6 * before.length();
    // Starts at 0, so growth doesn't count. From 10 wide to 8 gives 1 - 8 / 10 = 0.2.
    double most = 0;
    for (int axis = 0; axis < 3; ++axis)
        if (before[axis] > flat)
            most = std::max(most, 1 - now[axis] / before[axis]);
    return most;
}

void tellLostWidth(double most)
{
    constexpr double noticed = 1e-3, percent = 100;
    if (most > noticed)
        sayLoss(Message::MeshesBecameNarrower, ZrString::format(L"%.1f", most * percent));
}

std::unique_ptr<ZrDbSubDMesh> meshOfFaces(const ZrDbEntity& entity)
{
    // Other entities aren't queried, as the result of queryX is used without a test for null.
    const bool hasFaces = entity.isKindOf(ZrDbFace::desc()) || entity.isKindOf(ZrDbPolygonMesh::desc()) ||
                          entity.isKindOf(ZrDbPolyFaceMesh::desc());
    std::vector<ZrDbDynamicUCSPE::Face> faces;
    if (hasFaces)
        static_cast<ZrDbDynamicUCSPE*>(entity.queryX(ZrDbDynamicUCSPE::desc()))->getFaces(entity, faces);
    if (faces.size() > static_cast<std::size_t>(getSysVarInt(L"SMOOTHMESHMAXFACE")))
        return nullptr;
    std::vector<std::vector<ZrGePoint3d>> outlines;
    for (ZrDbDynamicUCSPE::Face& face : faces)
        outlines.push_back(std::move(face.outline));
    auto mesh = std::make_unique<ZrDbSubDMesh>();
    // An entity without faces gets this far too, and has to be turned away here.
    const bool isMade = mesh->setMesh(zr::joinedMesh(outlines)) == Zorv::eOk && !mesh->isNull();
    return isMade ? std::move(mesh) : nullptr;
}

zr::SharedShape shapeOfFaces(const ZrDbEntity& entity, eMeshConversionOption option)
{
    // SMOOTHMESHCONVERT has no say here; isOptimised keeps its default, true.
    const std::unique_ptr<ZrDbSubDMesh> mesh = meshOfFaces(entity);
    return mesh ? shapeOf(*mesh, option, {.isSmooth = false}) : nullptr;
}
