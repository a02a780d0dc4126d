// With Ctrl the user picks the face of a mesh or solid that lies under the pointer, also where no line is.
#pragma once

void startPickingMeshFaces(); // in all documents from now on
void stopPickingMeshFaces();
