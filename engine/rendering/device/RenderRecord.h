#pragma once

#include "engine/rendering/device/RenderDevice.h"

/// One thing that the null device was told to do.
struct RecordedStep
{
    enum Kind : std::uint8_t
    {
        CameraBegin,
        CameraEnd,
        Target, ///< what follows goes there
        Clear,
        Skybox,
        Draw,
        Lines,
        FullScreen,
        Gui
    };

    Kind kind;
    Ref<Camera> camera;        ///< whose turn it is; none for what lies over all cameras
    Ref<RenderTexture> target; ///< none for the screen
    std::string text;          ///< the name of what is drawn, or a GUI element's text
    Vector2 targetSize{0};

    // Of draws, lines and full-screen passes.
    Ref<const Object> source; ///< the renderer, mesh, graphic or, of a full-screen pass, the texture
    Vector2 sourceSize{0};
    Ref<Material> material;
    Ref<Shader> shader;
    int pass = 0;
    int queue = 0;
    int sortingOrder = 0;
    Matrix4 localToWorld{1};
    Ref<SceneObject> staticBatch;
    std::vector<LinePoint> points;

    Color color = c_clear; ///< of a clear or a GUI element; alpha 0 also where only the depth is cleared
    bool clearsColor = false;
    bool clearsDepth = false;
    std::string_view element; ///< the kind of a GUI element
    Rect rect;                ///< its place, from the upper left

    /// The values that the draw found for its properties: in the block, the material, the globals, then the
    /// shader's defaults.
    float GetFloat(PropertyId id) const;
    Vector4 GetVector(PropertyId id) const;
    Color GetColor(PropertyId id) const;
    Texture* GetTexture(PropertyId id) const;

private:
    friend class NullDevice;
    const PropertyValues::Entry* Find(PropertyId id, PropertyValues::Place place) const;

    PropertyValues m_block;
    PropertyValues m_material;
    const PropertyValues* m_globals = nullptr; ///< kept by the device as long as the step
};
