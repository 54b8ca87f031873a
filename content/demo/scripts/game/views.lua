-- Puts views on the screen and takes them off again.
local AssetUtility = native.AssetManagement.AssetUtility

local views = {}
local layer

--- Loads a view by its name. `done` gets it, and its widgets by the names that its template gives them.
function views.open(name, done)
    layer = layer or native.XGUIManager.Instance:LuaInitLayer(0, "Screens", 0, 1)
    local loader = AssetUtility.LoadAsset(name, native.SceneObject)
    loader.onComplete = function()
        local view, widgets = loader:Instantiate(layer.transform), {}
        -- Clear of a notch, and as far from the other side, so that the middle stays where it is.
        view.transform.offsetMin = native.UIAdpat.offsetMin
        view.transform.offsetMax = -native.UIAdpat.offsetMin
        view:GetComponent("XGUI::XView"):InitInject(widgets)
        done(view, widgets)
    end
end

function views.close(view)
    AssetUtility.DestroyAsset(view)
end

return views
