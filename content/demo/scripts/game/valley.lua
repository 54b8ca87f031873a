-- The valley: the player walks it by stick or keys, and turns the camera with mouse or finger.
local Input, Key, Phase, XScene = native.Input, native.Key, native.TouchPhase, native.XScene
local M = native.RirUdero.GMEntityManager
local arena = require("game.arena")
local chat = require("game.chat")
local fetch = require("game.fetch")
local help = require("game.help")
local people = require("game.people")
local places = require("game.places")
local plates = require("game.plates")
local quality = require("game.quality")
local race = require("game.race")
local routines = require("game.routines")
local session = require("game.session")
local sight = require("game.sight")
local sky = require("game.sky")
local sound = require("game.sound")
local story = require("game.story")
local travel = require("game.travel")
local views = require("game.views")
local world = require("game.world")

local PATIENCE = 10 -- seconds until the valley shows without the player too
local distance = 9 -- of the camera from the player, from 4 to 30

local valley = {} -- with `widgets` once it is open
local rig
local isOpen = false
local isBelow = false -- the lake's surface
local loads = {} -- who waits for each scene on its way; they come in turn, also when nobody wants them any more

--- A race and a story have cameras of their own.
local function isSeen()
    return rig.mcamera.enabled and not views.find("GUI_Story_View.prefab")
end

local function makeCamera()
    rig = native.MMOCamera.CreateCamera()
    rig.ZoomRangeMin, rig.ZoomRangeMax = 4, 30
    rig.ZoomRotateXMin, rig.ZoomRotateXMax = 5, 70
    rig:SetPivot(0, 1.5, 0, false, 0)
    rig:SetControllValuesImmediately(14, 310, distance)
    rig:SetFollowSmooth(12, 0, false) -- the share of its way to the player in a second
    local pinch = rig.transform.sceneObject:AddComponent("MultipleFingerScaleTouch")
    pinch.factor = 0.01 * 720 / native.Screen.height
    pinch.onPinch = function(amount)
        if isSeen() then
            rig:SimpleControllZ(-amount * 2)
        end
    end
    local weather = native.SceneObject("Weather") -- rain and snow fall around the camera
    weather.transform:SetParent(rig.transform:Find("Pivot/Camera"), false)
    weather:AddComponent("PrefabLoader")
end

--- What is down on the valley itself, with a number and a place each: fingers, or the mouse with its left button. Those
--- that went down on a button or the stick belong there until they are lifted.
local function pointers()
    local events, found = native.EventSystem.current, {}
    for i = 0, Input.touchCount - 1 do
        local touch = Input.GetTouch(i)
        if not events:IsPointerOver(touch.fingerId) then
            found[#found + 1] = { number = touch.fingerId, place = touch.position,
                isNew = touch.phase == Phase.Began, isLifted = touch.phase == Phase.Ended }
        end
    end
    local isLifted = Input.GetMouseButtonUp(0)
    if not Input.mouseIsTouch and (isLifted or Input.GetMouseButton(0)) and not events:IsPointerOver() then
        found[#found + 1] = { number = -1, place = Input.mousePosition,
            isNew = Input.GetMouseButtonDown(0), isLifted = isLifted }
    end
    return found
end

--- One finger turns the camera; two zoom. A short touch chooses who stands there.
local function look()
    local known = {} -- by their numbers
    session.each(function()
        if not isSeen() then
            known = {} -- a finger that is held meanwhile begins anew
            return
        end
        local unit = native.Screen.height / 720 -- the same way on the glass has more pixels on a finer one
        local found, old = pointers(), 0
        for _, pointer in ipairs(found) do
            if pointer.isNew or not known[pointer.number] then
                known[pointer.number] = { began = pointer.place, place = pointer.place, isTap = pointer.isNew }
            else
                old = old + 1
            end
        end
        for _, pointer in ipairs(found) do
            local last = known[pointer.number]
            local way = pointer.place - last.place
            last.place = pointer.place
            last.isTap = last.isTap and #found == 1 and (pointer.place - last.began).magnitude < views.STRAY * unit
            if old == 1 then
                rig:SimpleControll(way.x * 0.25 / unit, -way.y * 0.15 / unit, 0)
            end
            if pointer.isLifted and last.isTap then
                world.touch(pointer.place)
            end
        end
    end)
end

--- The lake rises and falls a little.
local function swell()
    local water = native.SceneObject.Find("Water").transform
    session.each(function()
        water.position = native.Vector3(0, 10.1 + math.sin(native.Clock.time) * 0.06, 0)
    end)
end

--- What a key does when it goes down.
local KEYS = {
    [Key.F] = world.strike, [Key.R] = travel.ride, [Key.G] = travel.fly, [Key.Space] = travel.jump,
    [Key.H] = help.open, [Key.Return] = chat.open, [Key.KeypadEnter] = chat.open,
}
--- Keys that press a button as long as they are held.
local HELD = { [Key.Space] = "up", [Key.C] = "down" }

local function readKeys(widgets)
    local event, held = native.PointerEvent(), {}
    for key, name in pairs(HELD) do
        held[key] = widgets[name]:GetComponent("XGUI::XJoystickButton")
    end
    session.each(function()
        local isFree = valley.view.activeSelf and not native.DefaultAlertGUI.IsOpen()
        for key, act in pairs(isFree and KEYS or {}) do
            if Input.GetKeyDown(key) then
                act()
            end
        end
        for key, button in pairs(held) do
            if isFree and Input.GetKeyDown(key) and button.isActiveAndEnabled then
                button:OnPointerDown(event)
            elseif Input.GetKeyUp(key) then
                button:OnPointerUp(event)
            end
        end
    end)
end

-- What stands on the buttons, by the texts' ids.
local LABELS = {
    strike = 130, jump = 131, up = 132, talk = 133, race = 134, arena = 135, sky = 136, settings = 23, chat = 22, bag = 21,
    help = 184,
}

--- Other ways to move need other buttons.
local function showWay(way)
    local widgets = valley.widgets
    local isDown = way == "fly" or way == "dive"
    local function show(name, isShown)
        widgets[name].sceneObject:SetActive(isShown)
    end
    show("up", isDown)
    show("down", isDown or way == "swim")
    show("jump", way == "walk" or way == "ride")
    show("ride", way == "walk" or way == "ride")
    show("fly", way ~= "dive")
    widgets.ride.label = get_lan(way == "ride" and 32 or 31)
    widgets.fly.label = get_lan(way == "fly" and 34 or 33)
    widgets.down.label = get_lan(way == "fly" and 36 or 35)
    if (way == "dive") ~= isBelow then
        isBelow = not isBelow
        -- The camera comes along below the surface.
        rig:SetPivot(0, isBelow and 0.2 or 1.5, 0, true, 0.6)
        rig:SetControllValues(rig:getMMOCameraRotate().y, isBelow and 6 or 14, isBelow and 4 or distance)
    end
end

--- Shows each for as long as it takes to read.
local function tell(line, texts)
    for _, text in ipairs(texts) do
        line.text = text
        routines.wait(10)
    end
    line.text = ""
end

--- The second of two quick taps on what has just ended would press the button that stands there now, and the second
--- Escape would ask whether to quit.
local function rest()
    local buttons = valley.view:GetComponent("CanvasGroup")
    buttons.interactable = false
    routines.wait(0.5)
    buttons.interactable = true
    views.hold(false)
end

--- Something else plays. The buttons answer by going at once; everybody stays until all is there and `play` calls its
--- second argument. The first one brings all of it back.
function valley.giveWay(play)
    local function show(isShown)
        plates.show(isShown)
        world.show(isShown)
        people.show(isShown)
        sight.show(isShown)
    end
    valley.view:SetActive(false)
    world.halt()
    views.hold(true)
    play(session.only(function(coins)
        valley.view:SetActive(true)
        session.run(rest)
        show(true)
        print_info("Back in the valley" .. (coins and " with " .. coins .. " coins" or ""))
        if coins and coins > 0 then
            world.onGather("coin", coins)
        end
    end), function() show(false) end)
end

--- The button with that name begins to play something as soon as all is there that it needs; until then the valley
--- goes on.
local function bind(name, asset, play)
    local widgets = valley.widgets
    widgets[name].onClick:AddListener(function()
        fetch.asset(asset, function()
            if valley.widgets ~= widgets then
                return -- logged out meanwhile
            elseif widgets[name].sceneObject.activeInHierarchy and not native.DefaultAlertGUI.IsOpen() then
                valley.giveWay(play)
            else
                native.SystemTipGUI.ShowTip(get_lan(148), true) -- the player has walked on, or is asked something
            end
        end)
    end)
end

local function open(view, widgets, answer)
    valley.view, valley.widgets = view, widgets
    for name, id in pairs(LABELS) do
        widgets[name].label = get_lan(id)
    end
    session.run(function() tell(widgets.answer, { get_lan(11):format(answer) }) end)
    session.run(function() tell(widgets.hint, { get_lan(12), get_lan(37) }) end)
    widgets.strike.onPointDown:AddListener(world.strike) -- as the thumb comes down, however long it stays
    widgets.jump.onPointDown:AddListener(travel.jump)
    widgets.ride.onClick:AddListener(travel.ride)
    widgets.fly.onClick:AddListener(travel.fly)
    widgets.down:GetComponent("XGUI::XJoystickButton").OnPointer = travel.down
    widgets.sky.onClick:AddListener(sky.next)
    for _, name in ipairs({ "bag", "chat", "settings", "help" }) do
        widgets[name].onClick:AddListener(require("game." .. name).open)
    end
    bind("talk", "pavilion_story.prefab", story.play)
    bind("race", "race.prefab", race.start)
    bind("arena", "arena_gate.prefab", function(...) arena.start(rig, ...) end)
    local rects = { widgets.spot.transform.parent }
    for _, name in ipairs({ "help", "bag", "chat", "settings", "sky" }) do
        rects[#rects + 1] = widgets[name].transform
    end
    local width, height
    session.each(function()
        if width ~= native.Screen.width or height ~= native.Screen.height then
            width, height = native.Screen.width, native.Screen.height
            plates.avoid(rects)
        end
    end)
    travel.onChange = showWay
    showWay("walk")
    places.watch(widgets)
    readKeys(widgets)
end

--- A thumb that rests on the stick's middle leads nowhere.
function travel.isResting()
    local stick = valley.view.transform:Find("Stick")
    return stick:GetComponent("XGUI::XJoystick").isDown and stick:Find("Background/Pivot").localPosition.magnitude <= 8
end

--- The player stands still for a blow, and while something else plays or asks.
local function mayWalk()
    return valley.view and valley.view.activeSelf and not native.DefaultAlertGUI.IsOpen() and not world.isStriking()
        and not travel.isResting() or false
end

--- The next scene has come, or failed.
local function hear(loader)
    local act = table.remove(loads, 1)
    if act then
        act(loader)
    end
end

local function hearNothing()
    for i = 1, #loads do
        loads[i] = false
    end
end

--- Opens the scene for a player with those looks, with what the game server has answered in a corner. `say` gets how
--- far it is, and `cancel` is called if it does not come and the player gives up.
function valley.open(looks, account, answer, say, done, cancel)
    isOpen = true
    function XScene.onProgress(progress)
        if loads[#loads] then
            say(progress * 100)
        end
    end
    XScene.onError, XScene.onComplete = hear, function() hear() end
    loads[#loads + 1] = function(failed)
        if failed then
            return fetch.ask(failed.Error, function() valley.open(looks, account, answer, say, done, cancel) end, cancel)
        end
        sound.music("BGM_Meadow.wav")
        makeCamera()
        look()
        swell()
        sight.start()
        sky.start()
        quality.start(function() return valley.view end)
        function world.onPlayer(entity)
            rig.Target = entity.transform
            entity.onJoystickEvent = mayWalk
            session.run(function()
                routines.await(world.isThere, PATIENCE)
                views.open("GUI_Valley_View.prefab", function(view, widgets)
                    open(view, widgets, answer)
                    session.run(function()
                        coroutine.yield() -- now it shows
                        plates.show(true)
                        done()
                    end)
                end)
            end)
        end
        function world.onStrike(being, damage)
            sound.near(damage > 0 and "fight_hit.wav" or "fight_land.wav")
            print_info(("%s takes %d"):format(being.name, damage))
        end
        world.enter(looks, account)
        people.come()
        world.load("m_cloud_tpose", function(cloud)
            cloud:SetActive(false) -- it waits for the first flight
        end)
        print_info("The valley is open")
    end
    XScene.LoadScene("valley.scene", native.LoadSceneMode.Single)
end

--- The player has logged out.
function valley.close()
    if not isOpen then
        return
    end
    if valley.view then
        views.close(valley.view)
    end
    valley.view, valley.widgets, isOpen, isBelow = nil, nil, false, false
    views.hold(false)
    hearNothing()
    fetch.forget()
    world.leave()
    sky.stop()
    sound.stop()
    XScene.UnLoadAllScene()
end

return valley
