#pragma once

#include "client/assets/ObjectLoad.h"
#include "client/core/LatestRequest.h"
#include "client/gui/images/XImage.h"
#include "client/scene/stages/XTouchRotTarget.h"
#include "client/scene/triggers/BoundsObject.h"
#include "engine/objects/State.h"
#include "engine/rendering/light/Light.h"
#include "engine/rendering/renderers/SpriteRenderer.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/RawImage.h"

class BloomQuality;
class ReflectiveWater;

namespace XGUI
{

/// How a stage's camera lets bright parts shine. `XGUI.XGUIAvatar.BloomParameter` to scripts.
struct BloomParameter
{
    float bloomIntensity = 0.4f;
    float bloomThreshold = 0.7f;
    std::int32_t bloomBlurIterations = 2;
    float sepBlurSpread = 2.5f;
};

/// A stage far outside the world, with scenery, a light and a camera whose picture an image of the interface shows. The
/// kinds of viewers add who stands on it.
class AvatarStage : public Component
{
    REGISTERED(AvatarStage)

public:
    /// The scenery, a template. It replaces the one before as soon as it is there.
    const std::string& sceneAssetName() const { return m_SceneAssetName; }
    void setSceneAssetName(const std::string& name);
    SceneObject* SceneGameObject() const { return m_SceneGameObject; }
    void SetSceneState(bool active);
    bool isSceneLoadComplete = false;
    Action<> onSceneLoadFinish;

    /// Shows the camera's picture.
    RawImage* rawImage() const { return m_RawImage; }
    void setRawImage(RawImage* image);
    RenderTexture* renderTexture() const { return m_RenderTexture; }
    RenderDescription texDescriptor;  ///< of the picture, but for its size
    std::int32_t textureScaleBar = 1; ///< pixels of the picture for each unit of the image
    bool isRealScene = false;         ///< the camera draws straight to the screen
    /// Seconds in which the image takes no pointers once it has its picture.
    std::int32_t DelayRotateSecond = -1;

    Camera* uiCamera() const { return m_UICamera; }
    bool cameraActive() const { return m_CameraActive; }
    void setCameraActive(bool active);
    /// Camera and light alone; the image stays as it is.
    bool cameraActiveEx() const { return m_CameraActiveEx; }
    void setCameraActiveEx(bool active);
    bool useHdr = true;

    bool isShadows() const { return m_IsShadows; }
    void setIsShadows(bool shadows);
    bool useWater = true;
    bool useMirror = false;
    void UpdateWater();
    bool activeBloomQuality() const { return m_ActiveBloomQuality; }
    void setActiveBloomQuality(bool active);
    BloomParameter bloomParameter;
    void UpdateUIBloomQuality();

    Vector3 avatarLightDir{1}; ///< degrees, as seen by the camera
    /// Of a light that the scenery lacks.
    static inline State<Vector3> lightDirction = Vector3(32.81f, 52, 32.02f);
    void UpdateAvatarCustomLight();

    /// Moves the camera along a curve of the library, from where it first stood.
    void UpdateCameraCurveMotion(std::int32_t curveId, bool isBack, float time);

    Sprite* backgroundSprite() const { return m_BackgroundSprite; }
    void setBackgroundSprite(Sprite* sprite);
    /// Its sprite is the background, also the one that it loads next.
    XImage* backgroundXImage() const { return m_BackgroundXImage; }
    void setBackgroundXImage(XImage* image);

    /// Turns whoever stands there with drags over the image.
    XTouchRotTarget* xTouchRotTarget() const { return m_RotTarget; }
    /// Tells the name of what was hit on the stage.
    void SetClickAvatar(Action<std::string> callback, Graphic* raycastGraphic);
    std::string uiCfgName; ///< for scripts

    Transform* sceneRoot() const { return m_SceneRoot; }
    Vector3 scenerySize() const { return m_Bounds ? m_Bounds->bounds.size() : c_zero; }

    /// Places all viewers of its kind so that none sees another's scenery.
    void PlaceViewers();

protected:
    using Viewers = std::vector<Ref<AvatarStage>>;

    /// What differs between the kinds.
    struct Kind
    {
        const char* name; ///< of the object above all its viewers
        Vector3 axis;     ///< along which they stand
        float gap;
    };
    virtual const Kind& kind() const = 0;
    /// How far from the first place of all its kind begins.
    virtual float firstPlace() const { return 0; }
    virtual Viewers& viewers() const = 0;
    virtual void SetUp() {}          ///< makes whoever stands on the stage, once
    virtual void ClearFigures() = 0; ///< whoever stands on the stage leaves it
    virtual void DescribePicture(RenderDescription&) {}
    virtual void OnCameraBound() {}                       ///< the scenery has a camera
    virtual void OnCameraReleased() {}                    ///< the scenery's camera loses its picture
    virtual void OnSceneryLeaves() {}                     ///< the scenery goes, and is to be as it came
    virtual void OnSceneryBound() {}                      ///< the scenery is there, with camera and light
    virtual void OnCameraSwitched(bool) {}                ///< the camera went on or off
    virtual void OnFocus(bool) {}                         ///< its figures are looked at, or not any more
    virtual Transform* turned() const { return nullptr; } ///< what drags over the image turn
    virtual void OnWater(ReflectiveWater&) {}
    virtual void OnLight(Vector3 /*degrees*/) {} ///< the light that falls on the figures
    virtual void OnBloom(BloomQuality&) {}

    /// Under its kind's object.
    static AvatarStage* Make(const Class& type, const Kind& kind);
    /// With all that stands there.
    void End();

    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;
    void OnDestroy() override;

    Ref<XTouchRotTarget> m_RotTarget;

private:
    void BindScenery(SceneObject* scenery, const std::string& name);
    void FindCamera();
    void FindLight();
    void ClearScenery(bool all);
    void ReleaseCamera();
    void SwitchCamera(bool on);

    /// The image shows this viewer's picture, and not that of one which has taken it since.
    bool isShown() const;
    void TakeImage(bool takes);
    RenderTexture* TakePicture(int width, int height);
    void DropPicture();
    void RefreshPicture();
    void ShowPicture();
    std::pair<int, int> ImageSize() const;
    void HoldPointers();
    Ref<Routine> TakePointersAfter(float seconds);
    void TakePointers();
    void RefreshBackground();
    void OnClick(Ref<PointerEvent> event);
    Transform* cameraTransform() const;
    void RecordCameraPose();

    Ref<Transform> m_SceneRoot;
    std::string m_SceneAssetName;
    AssetManagement::ObjectLoad m_Load{this};
    Ref<SceneObject> m_SceneGameObject;
    std::string m_SceneryName; ///< of the template that the present scenery was made from

    Ref<BoundsObject> m_Bounds;
    Ref<Camera> m_UICamera;
    Ref<Light> m_Light;
    Ref<SpriteRenderer> m_Background;
    Ref<RawImage> m_RawImage;
    LatestRequest m_PointersHeld; ///< while the image takes no pointers
    Ref<RenderTexture> m_RenderTexture;
    std::pair<int, int> m_ImageSize; ///< that the picture was made for
    Ref<Sprite> m_BackgroundSprite;
    Ref<XImage> m_BackgroundXImage;
    Action<std::string /*name*/> m_OnClickAvatar;
    // Of the camera before it moved.
    std::optional<Vector3> m_CameraPosition, m_CameraAngles;
    bool m_CameraActive = false;
    bool m_CameraActiveEx = false;
    bool m_IsShadows = false;
    bool m_ActiveBloomQuality = true;
};

} // namespace XGUI

template <>
const Class& ClassOf<XGUI::BloomParameter>();
