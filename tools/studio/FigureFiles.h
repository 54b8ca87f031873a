#pragma once

#include "tools/studio/ShapeMesh.h"

/// The content files of one figure.
class FigureFiles
{
public:
    FigureFiles(const FigureSketch& sketch, std::string name);

    std::vector<DrawnFile> Make();

private:
    struct Skin
    {
        std::string name;
        const SkinSketch* sketch;
        ShapeMesh mesh;
    };

    void Add(std::string name, const nlohmann::ordered_json& content);
    /// The bone and all that it carries.
    nlohmann::ordered_json BoneTree(int parent) const;
    /// With its skins on, or bare.
    nlohmann::ordered_json Body(bool isDressed) const;
    nlohmann::ordered_json SkinTemplate(const Skin& skin) const;
    nlohmann::ordered_json BoneData(const std::vector<int>& bones) const;
    /// `pathOf` leads from the template to a bone.
    nlohmann::ordered_json RendererOf(const Skin& skin, const std::function<std::string(int)>& pathOf) const;
    nlohmann::ordered_json Clip(const MotionSketch& motion) const;
    nlohmann::ordered_json Overrides() const;

    const FigureSketch& m_sketch;
    std::string m_name;
    Skeleton m_skeleton;
    std::vector<Skin> m_skins;
    std::vector<DrawnFile> m_files;
};
