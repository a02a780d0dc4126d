// Edges and faces of solids that the user clicks on.
#pragma once

#include <functional>
#include <vector>

#include "modeler/solid.h"
#include "questions/questions.h"
#include "solidediting/edge_preview.h"
#include "solids/MarkedEdges.h"
#include "solids/seen_faces.h"

struct PickedPart {
    ZrDbObjectId solid; // or surface, where these are wanted, too
    int number = -1;    // in the tables of its shape
    bool operator==(const PickedPart&) const = default;
};
enum class PartKind { Edge, Face };
struct EntityPick;

// One click. It is given also when no part lies there, which has no number then. `clicked`: what lies there.
Answer pickPart(PartKind kind, const Question& question, PickedPart& part, FacesOf what = FacesOf::Solids,
                ZrDbObjectId* clicked = nullptr);
Answer pickFace(const Question& question, PickedPart& part, FacesOf what = FacesOf::Solids);
// Click after click until one meets a solid, or a mesh that the user lets become one. Null: cancelled.
ZrDbObjectId pickBody(const Question& question);

// Under a place in the user's plane; the second among these solids and surfaces.
std::optional<SeenFace> firstFaceAt(const ZrGePoint3d& local, FacesOf what);
std::optional<SeenFace> faceUnder(const ZrGePoint3d& place, const std::vector<ZrDbObjectId>& objects);

// Without a number: none lies there.
bool hasSeveralEdges(ZrDbObjectId body); // so its name alone doesn't tell which one is meant
PickedPart edgeAt(const EntityPick& pick, FacesOf what = FacesOf::Solids);
TakenEdges edgesTakenAt(const EntityPick& pick);                         // of surfaces, too
PickedPart edgeOf(const zr::SharedShape& shape, const EntityPick& pick); // that the picked object has
// Of the picked object, or of another one there: bodies are often hidden by the outlines that they were made
// of.
using FindEdge = std::function<PickedPart(const EntityPick& pick)>;
PickedPart edgeOfAnyAt(const EntityPick& pick, const FindEdge& edgeOf);
bool sightThrough(const ZrGePoint3d& local, zr::Sight& sight);

// Shows parts while they are chosen.
class ChosenParts
{
public:
    explicit ChosenParts(PartKind kind) : m_kind(kind) {}

    const std::vector<int>& numbers() const { return m_numbers; }
    ZrDbObjectId solid() const { return m_solid; }
    bool isEmpty() const { return m_numbers.empty(); }

    enum class Added { Yes, Already, OtherSolid };
    Added add(const PickedPart& part);
    void remove(int number);
    void set(ZrDbObjectId solid, std::vector<int> numbers);
    void clear();

private:
    void show();

    const PartKind m_kind;
    ZrDbObjectId m_solid;
    std::vector<int> m_numbers;
    MarkedEdges m_marks;
};

// Asks until Enter. False: cancelled, or nothing was chosen. The question stands before its words. Without a
// solid the first click chooses it.
bool chooseParts(ChosenParts& parts, PartKind kind, unsigned question, ZrDbObjectId solid = {});

zr::SharedShape shapeOfSolid(ZrDbObjectId id); // null: it is gone, or empty
zr::SharedShape shapeOfAny(ZrDbObjectId id);   // of a surface or region, too

// All edges that go on from this one without a corner, itself among them.
std::vector<int> smoothChain(const zr::Shape& shape, int edge);
// The same along the border of a surface or mesh, as far as no face has a corner there and nothing branches
// off.
std::vector<int> borderChain(const zr::Shape& shape, int edge);
// With the faces beside it that lie in its plane: only a joint parts them.
std::vector<int> flatSideOf(const zr::Shape& shape, int face);
// The border of each side at the edge to which it belongs.
std::vector<std::vector<int>> loopsThrough(const zr::Shape& shape, int edge);
std::vector<int> facesAtEdge(const zr::Shape& shape, int edge);
