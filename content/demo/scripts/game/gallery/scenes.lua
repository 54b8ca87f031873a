-- What stands in a 3D scene behind the interface: places in a landscape, and a map to push around.
local parts = require("game.gallery.parts")
local Instantiate = native.SceneObject.Instantiate

local scenes = {}

function scenes.places(area, view)
    local places = Instantiate(view.places, area):GetComponent("XGUI::XRealSceneListView")
    places.onSceneLoadFinish = function()
        for i = 0, 99 do
            local place = native.XGUI.XRealSceneListView.TemplateInfo()
            place.Index, place.TemplateAssetName = i, "gallery_place.prefab"
            place.PositionX, place.PositionY, place.PositionZ = i % 10 * 12 - 54, 0, (i // 10) * 12 - 40
            place.SizeX, place.SizeY, place.SizeZ = 8, 8, 8
            places:SetTemplateListItem(0, place, false)
        end
        places:ForceRefresh(0)
    end
    places:OnInitialize()
    return function()
        places:ScrollToIndex(0, 34, 0, -30, 0.3)
    end
end

function scenes.map(area)
    local rect = parts.rect(area, "Map", 1000, 640)
    rect.sceneObject:AddComponent("XGUI::XNoDrawingView")
    rect.sceneObject:AddComponent("XGUI::XTouchDrag")
    rect.sceneObject:AddComponent("XGUI::XTouchClick")
    local map = rect.sceneObject:AddComponent("XGUI::X3DMapBackGround")
    map.sceneName = "gallery_scene.prefab"
    map:SetCameraLimit(-20, 20, -20, 20)
    map:Open()
    return function()
        map:SetCameraPosition(8, 40, -20)
    end
end

return scenes
