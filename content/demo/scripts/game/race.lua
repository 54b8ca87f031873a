-- The race behind the gate: run, jump, slide below the gates, hang below the bridges; take the coins, mind the thorns.
local Utility, Manager = native.TinyGame.TinyGameUtility, native.TinyGame.TinyGameManager
local AssetUtility, AudioManager = native.AssetManagement.AssetUtility, native.AudioManager
local Vector2 = native.Vector2
local looks = require("game.looks")
local routines = require("game.routines")
local sky = require("game.sky")
local views = require("game.views")
local world = require("game.world")

local race = {} -- with `widgets` and `result` once it runs and once it is over

local RUNNING, STORY, END = 1, 2, 4 -- states of the game
local HURT, COIN, GONG = 5, 10, 11 -- what the player meets
local LEFT = 1 -- the side on which the picture leaves somebody behind
local RUN_UP = 4 -- how far before what has held somebody up the run goes on
local GATE = 1 -- the layer "Default", as a mask; steps belong to the floor

local function play(sound)
    AudioManager.PlayGUIAudio(sound, 1)
end

--- The player's own figure runs. The game tells its controller what the player does. `done` is called once it is there.
local function addFigure(player, done)
    local body, hair, dyes, shade = looks.read(world.looks(world.number()))
    local figure = native.SceneObject("Runner", player.ModelRoot)
    figure.transform.localEulerAngles = native.Vector3(0, 90, 0)
    figure.transform.localScale = native.Vector3(0.75, 0.75, 0.75)
    local avatar = figure:AddComponent("RirUdero::XAvatar")
    avatar.layer = player.ModelRoot.sceneObject.layer
    function avatar.onPartComplete(part)
        local colors = {}
        for i, dye in ipairs(dyes) do
            colors[i] = native.XUtility.UintToColor(dye)
        end
        avatar:Material_SetMulityColors(table.unpack(colors))
        avatar:Material_SetHairColor(native.XUtility.UintToColor(shade))
        player:Animator_AddSubAnimator(part.transform:GetComponent("AnimationController"))
        done()
    end
    local part = avatar:AddPart(native.RirUdero.XAvatar.bodyType)
    part.assetName, part.animationAssetName = body .. "_skl.prefab", "runner_oc.overrideController"
    part.bodyAssetName, part.faceAssetName = body .. "_skin.prefab", body .. "_lian_skin.prefab"
    part.hairAssetName = hair .. "_tou_skin.prefab"
end

--- How dark it is behind the result.
local function shade(widgets, strength)
    widgets.result:GetComponent("XGUI::XImage").color = native.Color(0.04, 0.12, 0.14, strength)
end

--- What the player should know now, for as long as it takes to read.
local function tell(widgets, id)
    local text = get_lan(id)
    widgets.line.text = text
    routines.start(function()
        routines.wait(7)
        if race.widgets == widgets and widgets.line.text == text then
            widgets.line.text = ""
        end
    end)
end

--- What the cameras follow: the ground below the player, which may be a step higher all at once, little by little. It
--- goes with the level.
local function makeSpot(game)
    local spot = native.SceneObject("Spot", game.transform).transform
    spot.position = game.cameraSpot.position
    routines.start(function()
        while not native.util.isNull(spot) do
            local to = game.cameraSpot.position
            local y = spot.position.y
            spot.position = native.Vector3(to.x, y + (to.y - y) * math.min(native.Clock.deltaTime * 7, 1), to.z)
            coroutine.yield()
        end
    end)
    native.VirtualCameraSwitcher.SetFollow(spot)
    return spot
end

--- Runs once through the level, and shows how it went. `ready` is called when all is there, with what begins it.
local function run(widgets, ready)
    Utility.LoadLevel("race.prefab", function()
        local game = Manager.instance
        local player, camera = game.player, Utility.currentLevel.transform:Find("Cameras/Camera"):GetComponent("Camera")
        local coins, from, began = 0, game:GetPlayerPos().x, nil
        local spot = makeSpot(game)
        race.result = nil
        camera.enabled = false -- until there is somebody to run
        addFigure(player, function()
            if began then
                return
            end
            began = native.Clock.time
            ready(function()
                began, camera.enabled = native.Clock.time, true
                widgets.result:SetActive(false)
                tell(widgets, 173)
                game:SetState(RUNNING)
            end)
        end)

        local function take(count)
            if race.result then
                return -- it is over
            end
            coins = math.max(coins + count, 0)
            widgets.coins.text = get_lan(120):format(coins)
        end
        take(0)
        function player.onEntityEvent(kind, what)
            if kind == COIN then
                take(1)
                play("race_coin.wav")
            elseif kind == HURT and what.floatValue > 0 then -- what pushes tells of it as well, without a value
                take(-3)
                play("race_hurt.wav")
            elseif kind == GONG then
                play("race_goal.wav")
            end
        end
        function player.onGroundedChange(isGrounded)
            if not isGrounded and player.jumpCounter > 0 then
                play("race_jump.wav")
            end
        end
        function player.onOutOfSight(side) -- a gate or a step has held it up, or it fell
            local at = game:GetPlayerPos() -- perhaps in mid-air
            local isGate = native.Physics2D.Raycast(Vector2(at.x + 0.8, at.y + 5), Vector2(0, -1), 9, GATE).collider
            if not race.result then -- else it is over, and the figure runs on
                take(-5)
                tell(widgets, side ~= LEFT and 175 or isGate and 174 or 176)
                play("race_hurt.wav")
            end
            Utility.ResetPlayerPosition(Vector2(side == LEFT and -RUN_UP or 0, 2))
        end
        function Manager.onStateChange(state, before)
            if state.value == STORY then -- the ferry
                native.VirtualCameraSwitcher.SetFollow(player.transform)
                widgets.line.text = get_lan(121)
            elseif before.value == STORY then
                native.VirtualCameraSwitcher.SetFollow(spot)
                Utility.ResetPlayerPosition(Vector2(0, 0))
                widgets.line.text = ""
            elseif state.value == END then
                local metres, seconds = game:GetPlayerPos().x - from, native.Clock.time - began
                race.result = get_lan(122):format(coins, metres, seconds)
                race.coins = (race.coins or 0) + coins
                widgets.score.text, widgets.line.text = race.result, ""
                shade(widgets, 0.55)
                widgets.result:SetActive(true)
            end
        end
    end)
end

--- `ready` is called when it begins. `done` gets the number of coins that the player has brought to the goal, if any.
function race.start(done, ready)
    local Clock, eye, view = native.Clock, native.XCamera.mainCamera, nil
    local rate, step = Clock.targetFrameRate, Clock.fixedDeltaTime -- the level sets its own
    local isOver = false

    local function leave()
        if isOver then
            return -- tapped twice
        end
        isOver = true
        sky.leave(false, function()
            local coins = race.coins
            Manager.onStateChange = nil
            Utility.ClearLevel()
            views.close(view)
            race.widgets, race.result, race.coins = nil, nil, nil
            Clock.targetFrameRate, Clock.fixedDeltaTime = rate, step
            eye.enabled = true
            done(coins)
        end)
    end

    views.open("GUI_Race_View.prefab", function(opened, widgets)
        view = opened
        view:SetActive(false)
        race.widgets = widgets
        widgets.jump.label, widgets.slide.label, widgets.drop.label = get_lan(131), get_lan(123), get_lan(124)
        widgets.leave.label = get_lan(137)
        widgets.leave.onClick:AddListener(leave)
        local function onPress(button, act) -- nobody waits for the thumb to lift
            widgets[button].onPointDown:AddListener(function()
                local game = Manager.instance
                if game then
                    act(game.player)
                end
            end)
        end
        onPress("jump", function(player)
            if player:IsHanging() then player:Operation_UnHang() else player:Operation_Jump() end
        end)
        onPress("slide", function(player) player:Operation_Dash() end)
        onPress("drop", function(player)
            if player:CanHang() then player:Operation_ManualFall() end
        end)
        widgets.again.onClick:AddListener(function()
            shade(widgets, 1) -- over the time between two levels
            run(widgets, function(begin) begin() end)
        end)
        widgets.back.onClick:AddListener(leave)
        run(widgets, function(begin)
            sky.leave(true, function()
                if isOver then
                    return
                end
                begin()
                ready()
                eye.enabled = false -- the valley need not be drawn meanwhile
                view:SetActive(true)
            end)
        end)
    end, leave)
end

return race
