#pragma once

#include "engine/rendering/device/RenderDevice.h"

/// Call that the null device has recorded.
struct RecordedStep
{
    enum Kind : std::uint8_t
    {
        CameraBegin,
        CameraEnd,
        Target, ///< sets the target of the following steps
        Clear,
        Skybox,
        Draw,
        Lines,
        FullScreen,
        Gui
    };

    Kind kind;
    Ref<Camera> camera;        ///< null for the overlay
    Ref<RenderTexture> target; ///< null for the screen
    std::string text;          ///< name of the source, or text of a GUI element
    Vector2 targetSize{0};

    // For draws, lines and full-screen passes:
    Ref<const Object> source; ///< renderer, mesh or graphic; for a full-screen pass the texture
    Vector2 sourceSize{0};
    Ref<Material> material;
    Ref<Shader> shader;
    int pass = 0;
    int queue = 0;
    int sortingOrder = 0;
    Matrix4 localToWorld{1};
    Ref<SceneObject> staticBatch;
    std::vector<LinePoint> points;

    Color color = c_clear; ///< for clears and GUI elements; alpha 0 when only the depth was cleared
    bool clearsColor = false;
    bool clearsDepth = false;
    std::string_view element; ///< kind of a GUI element
    Rect rect;                ///< of a GUI element, from the upper left

    /// Property values as the draw found them: in the block, the material, the globals, then the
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
    const PropertyValues* m_globals = nullptr; ///< owned by the device, like the step
};
