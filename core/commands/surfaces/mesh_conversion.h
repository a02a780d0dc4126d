// Commands on solids and surfaces take meshes, too, when the user lets them be converted.
#pragma once

#include <memory>
#include <vector>

#include "modeler/shape.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbEntity;
class ZrDbSubDMesh;

enum class eMeshConversionOption {
    Solids, // those that aren't closed all round stay meshes
    Surfaces,
    Either // solids where that is possible
};
enum class MeshAnswer { GoOn, LeftOut, Cancelled };

// Asks once if there are meshes among the objects. What they become takes their place; those that stay meshes
// are taken from the list.
MeshAnswer zrPromptAndConvertMeshesToSolidsOrSurfaces(std::vector<ZrDbObjectId>& objects,
                                                      eMeshConversionOption option);
// What the user selects, with its meshes converted. Empty: nothing, or cancelled.
std::vector<ZrDbObjectId> askWithoutMeshes(unsigned question, eMeshConversionOption option);

// As SMOOTHMESHCONVERT says, without a question. Null: it can't be done.
zr::SharedShape convertedShape(const ZrDbSubDMesh& mesh, eMeshConversionOption option);
void printSmoothMeshConvertInfo();
// Smooth bodies lie within the flat faces that they come of: what part of its width a mesh has lost by it.
double lostWidth(const ZrDbEntity& mesh, const zr::Shape& made);
void tellLostWidth(double most);

// Of 3D faces and of meshes of the old kinds. Null: it has no faces, or too many.
std::unique_ptr<ZrDbSubDMesh> meshOfFaces(const ZrDbEntity& entity);
zr::SharedShape shapeOfFaces(const ZrDbEntity& entity, eMeshConversionOption option); // they stay flat
