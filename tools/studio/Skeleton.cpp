/*
 * Builds the bones of a figure from sketches, adding a mirrored twin for each bone of one side. A
 * parent must come before its children, since Add looks it up among the bones so far and builds
 * the child's place on its matrix.
 */
#include "tools/studio/Skeleton.h"

#include "engine/assets/JsonReader.h"

#include <glm/gtc/matrix_transform.hpp>

Skeleton::Skeleton(const std::vector<BoneSketch>& sketches)
{
    for (const BoneSketch& sketch : sketches)
    {
        Add(sketch);
        // The twin hangs on the twin of the parent. Mirrored at x = 0, a turn about x stays and
        // those about y and z change sign.
        const std::string twin = OtherSide(sketch.name);
        if (twin != sketch.name)
            Add({twin, OtherSide(sketch.in), sketch.at * Vector3(-1, 1, 1),
                 sketch.turn * Vector3(1, -1, -1)});
    }
    // A bone ends where the first that it carries begins; the last of a limb goes on a little.
    std::vector<bool> hasTail(m_bones.size());
    for (std::size_t i = 0; i < m_bones.size(); ++i)
    {
        const Vector3 at(m_bones[i].place[3]);
        // At height 4 with a parent at 1 a bone ends at 5, until its first child, which comes
        // later in the list, sets the tail.
        m_bones[i].tail =
            m_bones[i].parent < 0 ? at : at + (at - Vector3(m_bones[m_bones[i].parent].place[3])) / 3.0f;
        if (const int parent = m_bones[i].parent; parent >= 0 && !hasTail[parent])
        {
            m_bones[parent].tail = at;
            hasTail[parent] = true;
        }
    }
}

void Skeleton::Add(const BoneSketch& sketch)
{
    Bone bone{sketch.name, sketch.in.empty() ? -1 : Find(sketch.in), sketch.at, sketch.turn};
    bone.place = glm::translate(Matrix4(1), sketch.at) * glm::mat4_cast(FromEuler(sketch.turn));
    if (bone.parent >= 0)
        bone.place = m_bones[bone.parent].place * bone.place;
    m_bones.push_back(std::move(bone));
}

int Skeleton::Find(const std::string& name) const
{
    for (std::size_t i = 0; i < m_bones.size(); ++i)
        if (m_bones[i].name == name)
            return static_cast<int>(i);
    throw JsonError("there is no bone \"" + name + "\"");
}

std::string Skeleton::PathOf(int bone) const
{
    const Bone& one = m_bones[bone];
    return one.parent < 0 ? one.name : PathOf(one.parent) + '/' + one.name;
}

// The letter needs a space on both sides: "Arm L Upper" becomes "Arm R Upper".
std::string Skeleton::OtherSide(std::string name)
{
    if (const std::size_t at = name.find(" L "); at != std::string::npos)
        name[at + 1] = 'R';
    else if (const std::size_t other = name.find(" R "); other != std::string::npos)
        name[other + 1] = 'L';
    return name;
}
