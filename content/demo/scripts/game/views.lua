-- Puts views on the screen and takes them off again.
local AssetUtility = native.AssetManagement.AssetUtility
local Input, Escape = native.Input, native.Key.Escape
local fetch = require("game.fetch")
local routines = require("game.routines")

local views = {}
local layer
local latest = {} -- views by their names
local windows = {} -- views that the Escape key closes, and how; the latest last
local isHeld = false

--- The latest view of that name; none when it is closed.
function views.find(name)
    return not native.util.isNull(latest[name]) and latest[name] or nil
end

--- Loads a view by its name. `done` gets it, and its widgets by the names that its template gives them. The Escape key
--- calls `leave`, if there is one, while no later view has its own. `cancel`, or else `leave`, is called if the view
--- cannot be had and the player gives up.
function views.open(name, done, leave, cancel)
    layer = layer or native.XGUIManager.Instance:LuaInitLayer(0, "Screens", 0, 1)
    local loader = AssetUtility.LoadAsset(name, native.SceneObject)
    loader.onComplete = function()
        if loader.Error ~= "" then
            return fetch.ask(loader.Error, function() views.open(name, done, leave, cancel) end, cancel or leave)
        end
        local view, widgets = loader:Instantiate(layer.transform), {}
        latest[name] = view
        -- Clear of a notch, and as far from the other side, so that the middle stays where it is.
        view.transform.offsetMin = native.UIAdpat.offsetMin
        view.transform.offsetMax = -native.UIAdpat.offsetMin
        view:GetComponent("XGUI::XView"):InitInject(widgets)
        done(view, widgets)
        if leave then
            windows[#windows + 1] = { view = view, leave = leave }
        end
    end
end

function views.close(view)
    for i, window in ipairs(windows) do
        if window.view == view then
            table.remove(windows, i)
            break
        end
    end
    if view then
        AssetUtility.DestroyAsset(view)
    end
end

--- Whether something plays that has the screen to itself. Whoever presses Escape then does not want to quit.
function views.hold(isPlaying)
    isHeld = isPlaying
end

--- From now on Escape closes what is open. Only when nothing is, the platform gets the key and asks whether to quit.
function views.start()
    local sdk = native.GameSdkProxy.instance
    routines.start(function()
        while true do
            local window = windows[#windows]
            sdk.enabled = not window and not isHeld and (sdk.enabled or not Input.GetKey(Escape))
            if window and Input.GetKeyDown(Escape) then
                window.leave()
            end
            coroutine.yield()
        end
    end)
end

return views
