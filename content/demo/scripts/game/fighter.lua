-- A fighter of the arena: an entity whose agents dress it, move it, throw it and change its looks.
local Scene, Fight, Vector3 = native.VIrad.Scene, native.VIrad.Fight, native.Vector3
local Clock = native.Clock
local routines = require("game.routines")
local sound = require("game.sound")

local fighter = { bout = routines.group() } -- all that goes on until the last round, or until nobody looks any more

local BODY, HAIR, SWORD, FACE = 1, 2, 3, 4 -- its parts
local BACK, UP, THROWN = 1, 2, 4 -- motions that a blow begins
local BAR = "GUI_Arena_Bar.prefab"
local FIGURES = { "z_zs", "n_bh", "z_qs_yysz", "n_blxr", "z_qs_wlsz", "n_ce", "z_zs", "n_blxr", "z_qs_yysz", "n_bh" }

--- An effect that belongs to nobody, with its sound.
local function show(effect, noise, place)
    native.MapftingEffectsAssets.instance:PlayEffct(effect, place, nil, 1.5)
    sound.fight(noise, place)
end

--- Flies along the curve of the gate with that code.
local function fly(self, code)
    local begin, time = Clock.time, 0
    self.animator:Play("base_jump")
    while time < 0.7 do
        coroutine.yield()
        time = Clock.time - begin
        self.entity:SetPosition(Scene.MapftingAssets.instance:BezierTime(code, time, 0.7))
    end
    self.skip:StopJump()
    self.animator:Play("base_land")
    show("fight_dust.prefab", "fight_land.wav", self.entity.transfrom.position)
end

--- Looks like number 1 to 10. The id is its own.
function fighter.new(number, id)
    return { id = id, figure = FIGURES[number], entity = Scene.GameEntity(id) }
end

--- Gets all its health and is armed, but nobody sees it there before it is told to `appear`.
function fighter.come(self, place, color, bars)
    local entity, look, figure = self.entity, self.entity.avatarAgent, self.figure
    self.health, self.isComing = 100, true
    entity:InitByLua(self.id, 2, self.id)
    entity:Live()
    entity:SetVisiblely(false, false)
    entity:SetPosition(place.x, place.y, place.z)
    self.skip = entity:GetSkipAgent(nil, function(code)
        fighter.bout.run(function() fly(self, code) end)
    end)
    look:LoadPartAsyncLua(BODY, figure .. "_skl.prefab", figure .. "_skin.prefab", -1, "", function()
        look:LoadPartAsyncLua(HAIR, "", figure .. "_tou_skin.prefab", BODY)
        look:LoadPartAsyncLua(FACE, "", figure .. "_lian_skin.prefab", BODY)
        look:LoadPartAsyncLua(SWORD, "w_jian_tpose.prefab", "", BODY, "Bip001 Prop1")
        entity:UpdateHUDTextBone(BODY, "ftTextPos")
        entity.aimAgent:SetControllerAsync(figure .. "_oc.overrideController", function()
            self.animator = look:GetPartAnimator(BODY)
        end)
        Scene.MapftingAssets.instance:GetEntityHPBar(self.id, BAR, function(bar)
            bar:SetParent(bars)
            self.bar = bar:GetComponent("VIrad::Scene::EntityHead")
            self.bar.SceneCamera = native.XCamera.mainCamera
            self.bar.target = look:GetBone(BODY, "xinxidian")
            self.bar:SetCurMax(100, 100, false, true)
            self.bar:Hide()
        end)
    end)
    -- The skin, which brings the material, comes after the skeleton.
    while not (self.bar and self.animator and look:GetPart(BODY).xMaterialComponent) do
        coroutine.yield()
    end
    look:GetPart(BODY).xMaterialComponent:UpdateMaterialColor(0, color)
    self.isComing = false
end

function fighter.appear(self)
    self.entity:SetVisiblely(true, false)
    self.animator:Play("base_stand")
    self.bar:Show()
end

--- Gives back what comes out of pools, with nothing left of what has happened to it.
function fighter.go(self)
    if not self.bar then
        return -- it has gone already
    end
    for _, agent in ipairs(self.ghosts or {}) do
        agent:Clean()
    end
    self.bar.target = nil
    Scene.MapftingAssets.instance:PushHP(BAR, self.bar.transform)
    self.bar, self.ghosts = nil, nil
    self.entity:Dead()
    self.entity:LuaReset()
end

--- Runs straight to that place.
function fighter.run(self, place)
    local move = self.entity.moveAgent
    move.m_moveSpeed, move.MoveSpeed = 5, 5
    self.animator:SetInteger("move", 1)
    move:PathPointMove(place.x, place.y, place.z)
    while move.IsMoveing do
        coroutine.yield()
    end
    self.animator:SetInteger("move", 0)
end

--- Runs up to a gate and leaps over it.
function fighter.enter(self, gate)
    fighter.run(self, gate.transform:Find("Start").position)
    self.skip:OnColliderEnter(gate:GetComponent("BoxCollider"))
    while self.entity.moveAgent.LockMove do
        coroutine.yield()
    end
end

--- From one to the other, level.
local function between(self, other)
    local way = other.entity.transfrom.position - self.entity.transfrom.position
    return Vector3(way.x, 0, way.z)
end

local function approach(self, other)
    local way = between(self, other)
    if way.magnitude > 1.5 then
        fighter.run(self, other.entity.transfrom.position - way.normalized * 1.2)
    end
    self.entity.moveAgent:FaceToDir(way)
end

--- One blow: "back" pushes, "up" launches, "far" throws.
function fighter.strike(self, other, damage, how)
    approach(self, other)
    self.animator:Play(how and "attack_2" or "attack_1")
    sound.fight("fight_swing.wav", self.entity.transfrom.position)
    routines.wait(0.35)
    local motions, way = other.entity.motionAgent, between(self, other).normalized
    other.health = math.max(other.health - damage, 0)
    other.bar:SetCurMax(other.health, 100)
    other.animator:Play("hit")
    other.entity.reflectiveAgent:PlayHitWither(1.2, 0.15)
    native.Ft_HUDTextManager.instance:Create(how and "launch" or "hit", "-" .. damage, other.id)
    show("fight_spark.prefab", how and "fight_heavy.wav" or "fight_hit.wav",
        other.entity.avatarAgent:GetBone(BODY, "ftTextPos").position)
    if how == "up" then
        local blow = Fight.CfgBlowyInfo()
        blow.upSpeed, blow.gravity, blow.maxHeight, blow.floatTime, blow.downSpeed = 8, 14, 2.4, 0.3, 1
        motions:GetScript(UP):SetData(blow, function()
            show("fight_dust.prefab", "fight_land.wav", other.entity.transfrom.position)
        end)
    elseif how == "far" then
        motions:GetScript(THROWN):BeatThrow(way, 6, 50, 12, function()
            show("fight_dust.prefab", "fight_land.wav", other.entity.transfrom.position)
        end)
    else
        motions:GetScript(BACK):BeatBack(way, 0.15, 5)
    end
    routines.wait(0.45)
end

--- Body, hair and face get an agent of that kind each, of which `act` begins the work.
local function change(self, kind, act)
    local agents = {}
    for _, part in ipairs({ BODY, HAIR, FACE }) do
        local agent = Scene[kind]()
        agent.renderer = self.entity.avatarAgent:GetPart(part).skinnedMeshRenderer
        act(agent)
        table.insert(agents, agent)
    end
    return agents
end

--- Steps through the other one as a ghost, and stands behind it.
function fighter.pass(self, other)
    approach(self, other)
    self.ghosts = change(self, "EtGhostEyeAgent", function(agent) agent:PlayGhostEye() end)
    sound.fight("fight_swing.wav", self.entity.transfrom.position)
    fighter.run(self, other.entity.transfrom.position + between(self, other).normalized * 1.3)
    for _, agent in ipairs(self.ghosts) do
        agent:Clean()
    end
    self.ghosts = nil
end

--- Turns to stone where it stands.
function fighter.petrify(self)
    self.isStone = true
    self.entity.aimAgent:SetSpeed(0)
    change(self, "EtStoneAgent", function(agent) agent:IntoStoneState("fight_stone") end)
    sound.fight("fight_stone.wav", self.entity.transfrom.position)
end

--- Dissolves with edges of that colour.
function fighter.dissolve(self, color)
    self.entity.avatarAgent:RemovePart(SWORD)
    self.bar:Hide()
    local agents = change(self, "EtDeadDissolveAgent", function(agent) agent:PlayDissovle(color) end)
    local stop = Clock.time + 2
    while Clock.time < stop do
        coroutine.yield()
        for _, agent in ipairs(agents) do
            agent:Update(Clock.deltaTime, Clock.time)
            if self.isStone then
                agent.renderer.material:SetFloat("_Saturation", 0)
            end
        end
    end
    self.entity:SetVisiblely(false, false)
end

return fighter
