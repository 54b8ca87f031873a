-- Puts views on the screen and takes them off again.
local AssetUtility = native.AssetManagement.AssetUtility
local Input, Escape = native.Input, native.Key.Escape
local sdk = native.GameSdkProxy.instance
local fetch = require("game.fetch")
local routines = require("game.routines")
local session = require("game.session")

local views = {}
local layer
local latest = {} -- views by their names
local windows = {} -- views that the Escape key closes, and how; the latest last
local isHeld = false

views.STRAY = 15 -- of a thumb that taps, of 720 from the lower to the upper edge: more is a drag

--- The latest view of that name; none when it is closed.
function views.find(name)
    return not native.util.isNull(latest[name]) and latest[name] or nil
end

--- Lists fill in the first frame that a view is there for. It shows with the next one, unless it has its own way to appear.
function views.settle(view)
    local group = view:GetComponent("CanvasGroup") or view:AddComponent("CanvasGroup")
    if group.alpha == 1 and view.activeSelf then
        group.alpha = 0
        routines.start(function()
            coroutine.yield()
            if not native.util.isNull(group) then
                group.alpha = 1
            end
        end)
    end
end

--- Loads a view by its name. `done` gets it, and its widgets by the names that its template gives them. The Escape key
--- calls `leave`, if there is one, while no later view has its own. So does a player who gives up on a view that does not
--- come. Such a view comes once, however often its button is tapped.
function views.open(name, done, leave)
    layer = layer or native.XGUIManager.Instance:LuaInitLayer(0, "Screens", 0, 1)
    local loader, wasHeld = AssetUtility.LoadAsset(name, native.SceneObject), isHeld
    loader.onComplete = session.only(function()
        if leave and isHeld and not wasHeld then
            return -- something else has begun to play meanwhile
        elseif loader.Error ~= "" then
            return fetch.ask(loader.Error, function() views.open(name, done, leave) end, leave)
        elseif leave and views.find(name) then
            return
        end
        local view, widgets = loader:Instantiate(layer.transform), {}
        latest[name] = view
        -- Clear of a notch, and as far from the other side, so that the middle stays where it is.
        view.transform.offsetMin = native.UIAdpat.offsetMin
        view.transform.offsetMax = -native.UIAdpat.offsetMin
        view:GetComponent("XGUI::XView"):InitInject(widgets)
        done(view, widgets)
        views.settle(view)
        if leave then
            windows[#windows + 1] = { view = view, leave = leave }
            sdk.enabled = false -- the platform would hear the key in the next frame still
        end
    end)
end

function views.close(view)
    for i, window in ipairs(windows) do
        if window.view == view then
            table.remove(windows, i)
            break
        end
    end
    if view then
        -- It is there until the frame ends, and another thumb may be lifted from one of its buttons meanwhile.
        local group = view:GetComponent("CanvasGroup") or view:AddComponent("CanvasGroup")
        group.interactable = false
        AssetUtility.DestroyAsset(view)
    end
end

--- Shows a view with a `CanvasGroup` little by little, also when frames last long: all that it shows is there by then.
--- A tap that was meant for what stood there before does nothing.
function views.appear(view)
    local group, share = view:GetComponent("CanvasGroup"), 0
    group.alpha, group.interactable = 0, false
    view:SetActive(true)
    session.run(function()
        while share < 1 do
            coroutine.yield()
            share = math.min(share + math.min(native.Clock.unscaledDeltaTime, 0.07) / 0.3, 1)
            if native.util.isNull(group) then
                return
            end
            group.alpha, group.interactable = share, share == 1
        end
    end)
end

--- Whether something plays that has the screen to itself, without the windows that were open. Whoever presses Escape then
--- does not want to quit, and nobody is to miss it while the window is minimised.
function views.hold(isPlaying)
    isHeld = isPlaying
    while isPlaying and #windows > 0 do
        table.remove(windows).leave()
    end
    sdk.enabled = sdk.enabled and not isPlaying
end

--- From now on Escape closes what is open; a question closes by itself. Only when nothing is, the platform gets the key
--- and asks whether to quit.
function views.start()
    native.EventSystem.current.dragThreshold = views.STRAY
    local isQuestion = native.DefaultAlertGUI.IsOpen
    routines.start(function()
        local isAsked, isStill, events = false, false, native.EventSystem.current
        while true do
            local wasStill = isStill
            isStill = isHeld and native.Application.paused
            if isStill or wasStill then
                native.Clock.timeScale = isStill and 0 or 1
            end
            if events.selectedObject and not Input.isTyping then
                events.selectedObject = nil -- the return key would press once more what was clicked last
            end
            local window = windows[#windows]
            local isFree = not window and not isHeld and not isAsked and not isQuestion()
            sdk.enabled = isFree and (sdk.enabled or not Input.GetKey(Escape))
            if window and not isAsked and Input.GetKeyDown(Escape) then
                window.leave()
            end
            isAsked = isQuestion()
            coroutine.yield()
        end
    end)
end

return views
