/*
 * Builds a single stage object on first use and gives access to its parts. OnCreate makes it
 * persist and adds the ground grid, the camera under a root of its own, and the point that the
 * camera turns around. The other methods show, hide and size the ground grid, or hand out assist
 * grids by name.
 */
#include "client/devtools/editor/XEditorScene.h"

#include "client/devtools/editor/LineGrid.h"
#include "client/devtools/editor/XEditorCameraController.h"
#include "client/scene/camera/MMOCamera.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"

REGISTER(XEditorScene, Component)
{
    c.Property<&XEditorScene::Instance>("Instance");
    c.Operation<&XEditorScene::TryGetGridAssistLine>("TryGetGridAssistLine");
    c.Property<&XEditorScene::groundGridVisible, &XEditorScene::setGroundGridVisible>("groundGridVisible");
    c.Property<&XEditorScene::groundGridSize, &XEditorScene::setGroundGridSize>("groundGridSize");
}

XEditorScene* XEditorScene::Instance()
{
    // The instance is stored only after AddComponent returns. Code that runs during that call must
    // not ask for Instance, or it would make another stage.
    if (!s_Instance)
        s_Instance = SceneObject::Make("XEditorScene")->AddComponent<XEditorScene>();
    return s_Instance;
}

Transform* XEditorScene::AddChild(const char* name)
{
    return SceneObject::Make(name, transform())->transform();
}

void XEditorScene::OnCreate()
{
    Scenes::Persist(sceneObject());
    m_GridAssistLineParent = AddChild("GridAssistLineParent");
    m_XEditorGroundGrid = AddChild("GroundGrid")->AddComponent<XEditorGroundGrid>();
    // The ground starts hidden and with a size of 0, so it needs both setters before it can be
    // seen.
    m_XEditorGroundGrid->sceneObject()->SetActive(false);
    // The root has to be there before AddCamera, which puts the camera under it.
    m_CameraRoot = AddChild("CameraRoot");
    AddCamera();
}

void XEditorScene::AddCamera()
{
    m_MMOCamera = MMOCamera::CreateCamera();
    m_MMOCamera->transform()->SetParent(m_CameraRoot);
    m_FocusTarget = AddChild("FocusTarget");
    m_MMOCamera->m_Target = m_FocusTarget;
    m_MMOCamera->mcamera()->clearMode = CameraClear::Color;
    m_MMOCamera->mcamera()->backgroundColor = {0.2f, 0.2f, 0.2f, 1};
    m_MMOCamera->SetPivot(0, 0, 0, true, 0.5f);
    m_MMOCamera->m_ZoomRangeMax = 1000;
    m_MMOCamera->SetControllValues(0, 45, 15);
    // The controller goes on the root and not on the camera, as it searches downwards for the
    // camera. By now the camera is in place and has its target.
    m_CameraRoot->AddComponent<XEditorCameraController>();
}

XEditorGridAssistLine* XEditorScene::TryGetGridAssistLine(const std::string& name)
{
    if (name.empty())
    {
        Log::Error("XEditorScene::SetGridAssistLine name IsNullOrEmpty");
        return nullptr;
    }
    // A reference into the map, so the assignment below also stores the new grid, and the next
    // call with this name returns the same one.
    Ref<XEditorGridAssistLine>& grid = m_GridAssistLine[name];
    if (!grid)
        grid = SceneObject::Make(name)->AddComponent<XEditorGridAssistLine>();
    return grid;
}

bool XEditorScene::groundGridVisible() const
{
    return m_XEditorGroundGrid->isActiveAndEnabled();
}

void XEditorScene::setGroundGridVisible(bool visible)
{
    m_XEditorGroundGrid->sceneObject()->SetActive(visible);
}

std::int32_t XEditorScene::groundGridSize() const
{
    return m_XEditorGroundGrid->size;
}

void XEditorScene::setGroundGridSize(std::int32_t size)
{
    // Stored as given. LineGrid draws nothing for 0 or less and limits the number of lines to 4096
    // only when it draws, so the getter returns the number that was set.
    m_XEditorGroundGrid->size = size;
}
