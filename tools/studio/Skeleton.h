#pragma once

#include "tools/studio/FigureSketch.h"

/// The bones of a figure with both sides, each after the one that carries it.
class Skeleton
{
public:
    struct Bone
    {
        std::string name;
        int parent = -1; ///< -1 for the figure itself
        Vector3 at{0};   ///< from its parent
        Vector3 turn{0};
        Matrix4 place{1}; ///< in the figure
        Vector3 tail{0};  ///< where it ends, in the figure
    };

    explicit Skeleton(const std::vector<BoneSketch>& sketches);

    const std::vector<Bone>& bones() const { return m_bones; }
    /// An unknown name is an error.
    int Find(const std::string& name) const;
    /// From the figure down, as clips address it.
    std::string PathOf(int bone) const;

    /// The name of its twin on the other side, or the same for a bone in the middle.
    static std::string OtherSide(std::string name);

private:
    void Add(const BoneSketch& sketch);

    std::vector<Bone> m_bones;
};
