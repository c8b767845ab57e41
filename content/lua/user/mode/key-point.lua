-- Two teams of tanks fight over the zone in the middle of a map. Whoever holds it earns a point a second.
-- The mode uses nothing that a mod could not: copy this file into the folder "user/mode" of your mod, change modName and NAMES, and
-- whatever else you like.
local M = GameMode()

M.modName = "KeyPoint"
M.author = "Tarnhold"
M.description = "KeyPointFullDes"

local NAMES = {
  EN = "Key point", DE = "Schlüsselpunkt", FR = "Point clé", CN = "据点争夺", TRCN = "據點爭奪", JP = "要衝", KO = "요충지",
  MS = "Titik utama", PL = "Kluczowy punkt", PT = "Ponto-chave", RU = "Ключевая точка", TR = "Kilit nokta", UA = "Ключова точка", VI = "Điểm then chốt",
}

local TICK = 0.25             -- seconds between two calls of OnUpdated
local CAPTURE_SECONDS = 12    -- one tank alone takes so long for a zone that nobody holds
local COUNTDOWN = 5
local RETURN_SECONDS = 8      -- from the loss of a bot to its next tank
local WRECK_SECONDS = 4       -- from the loss of the player's tank to the question for the next one
local RANK_SPREAD = 1         -- ranks by which the bots' tanks may differ from the player's first one

function M:GetGameModeName(language) return NAMES[language] or NAMES.EN end
function M:IsEnableMinimap() return true end

-- The options ------------------------------------------------------------------------------------------------------------------------

local CHOICES = M.modName    -- the profile keeps the player's choices under this name

local function slider(label, default, min, max)
  CustomOptionUIAPI.AddSlider(label, StorageAPI.GetNumberValue(CHOICES, label, default), min, max, true, function(value)
    StorageAPI.SetNumberValue(CHOICES, label, value)
    StorageAPI.SaveStorage()
  end)
end

local function choice(label, default) return math.floor(StorageAPI.GetNumberValue(CHOICES, label, default)) end

-- The maps on which there are zones, by the names that players know.
local function findFields()
  local fields, names = {}, { "Random" }
  for _, config in ipairs(ConfigAPI.GetCaptureZoneConfigs()) do
    local name = config.displayName:GetDisplayName()
    if MapAPI.GetMapDataByGuid(config.mapGuid) and not fields[name] then
      fields[name] = config
      names[#names + 1] = name
    end
  end
  return fields, names
end

function M:OnStartMode()
  self.battle = nil
  local fields, names = findFields()
  local wanted = StorageAPI.GetStringValue(CHOICES, "Map", "Random")
  if not fields[wanted] then wanted = "Random" end

  CustomOptionUIAPI.ToggleUI(true)
  CustomOptionUIAPI.AddTitle("KeyPoint")
  CustomOptionUIAPI.AddText("KeyPointFullDes")
  CustomOptionUIAPI.AddOption("Map", wanted, names, function(name)
    wanted = name
    StorageAPI.SetStringValue(CHOICES, "Map", name)
    StorageAPI.SaveStorage()
  end)
  slider("FriendTankNum", 5, 0, 14)
  slider("EnemyTankNum", 6, 1, 15)
  slider("ScoreToEnd", 120, 10, 600)
  CustomOptionUIAPI.AddButton("", "StartBattle", function()
    self:LoadField(fields[wanted] or fields[names[math.random(2, #names)]])
  end)
  CustomOptionUIAPI.AddButton("", "Exit", function() ModeAPI.ExitMode() end)
end

-- No boat could take the zone.
local function isForLand(vehicle) return vehicle:GetPreferSpawnPointType() ~= ESpawnPointType.OnWater end

local function findBots(minRank, maxRank)
  local found = {}
  for _, vehicle in ipairs(VehicleAPI.GetFilteredBotVehicles(minRank, maxRank, false, VehicleType.Ground)) do
    if isForLand(vehicle) then found[#found + 1] = vehicle end
  end
  return found
end

-- The field --------------------------------------------------------------------------------------------------------------------------

-- The free zone that is nearest to the middle of all zones, or the first zone if none is free.
local function findMiddle(config)
  local sum = Vector3(0, 0, 0)
  for _, zone in ipairs(config.captureZones) do sum = sum + zone.zoneCapturePoint.position end
  local middle = sum / #config.captureZones

  local best, bestDistance
  for _, zone in ipairs(config.captureZones) do
    local point = zone.zoneCapturePoint
    local distance = Vector3.Distance(point.position, middle)
    if point.defaultOwner == Team.none and (not best or distance < bestDistance) then best, bestDistance = point, distance end
  end
  return best or config.captureZones[1].zoneCapturePoint
end

-- A glowing band that shows where the zone ends.
local function addRing(middle, radius)
  local corners = {}
  for i = 1, 32 do
    local angle = i * math.pi / 16
    corners[i] = Vector3(middle.x + radius * math.cos(angle), middle.y - 8, middle.z + radius * math.sin(angle))
  end
  local ring = MeshAPI.GetMesh(MeshAPI.CreateMesh(corners, 10))
  MaterialAPI.GetMaterial("tarnhold.material.zone", function(material)
    if material then MaterialAPI.SetMaterial(ring, material) end
  end)
end

function M:LoadField(config)
  CustomOptionUIAPI.ToggleUI(false)
  ModeAPI.LoadBattleScene(MapAPI.GetMapDataByGuid(config.mapGuid), function()
    CameraAPI.SetBackgroundCamera(config.backgroundCameraTransformInfo)
    ModeAPI.LoadBattleUI(function() self:PrepareBattle(findMiddle(config)) end)
  end)
end

function M:PrepareBattle(point)
  TeamAPI.SetPlayerTeamAsRedTeam()
  addRing(point.position, point.radius)
  self.battle = {
    zone = CaptureZoneAPI.AddCaptureZone(point.pointName, point.position, point.radius),
    place = point.position, radius = point.radius,
    target = choice("ScoreToEnd", 120), own = 0, enemy = 0, ticks = 0,
    players = {}, isRunning = false,
  }

  self.tanks = {}
  for _, vehicle in ipairs(VehicleAPI.GetFilteredVehicles(1, 100)) do
    if vehicle.type == VehicleType.Ground and isForLand(vehicle) then self.tanks[#self.tanks + 1] = vehicle end
  end
  ModeAPI.RegisterPickVehicleCallBack(function(pick)
    if pick.VehicleInfo then self:EnterBattle(pick.VehicleInfo) end
  end)
  ModeAPI.ShowPickVehicleUIWithList(true, self.tanks)
end

-- Those who fight --------------------------------------------------------------------------------------------------------------------

-- The player has picked a tank: the first one decides what the bots drive.
function M:EnterBattle(vehicle)
  local battle = self.battle
  local isFirst = not battle.main
  battle.main = battle.main or self:Join(BattlePlayerAPI.CreateOfflineMainPlayer())

  -- Before the bots, who may need every place.
  self:Spawn(battle.main, vehicle)
  if isFirst then
    self:AddBots(vehicle:GetRank())
    ModeAPI.UpdateScore(0, 0, battle.target, battle.target)
    ModeAPI.EnableCountDown(COUNTDOWN, "KeyPoint", "KeyPointTask", function() self:Begin() end)
  end
end

function M:AddBots(rank)
  local pool = findBots(rank - RANK_SPREAD, rank + RANK_SPREAD)
  if #pool == 0 then pool = findBots(1, 100) end

  local friends, enemies = choice("FriendTankNum", 5), choice("EnemyTankNum", 6)
  for uid = 1, friends + enemies do
    local player = BattlePlayerAPI.CreateOfflineBotPlayer(uid, BattlePlayerAPI.GetRandomBotName())
    player.BotTeam = uid <= friends and Team.red or TeamAPI.GetEnemyTeam()
    local member = self:Join(player)
    member.pool = pool
    player.OnVehicleLoaded:AddListener(function()
      -- A patrol has the weight 0.1, so the zone comes first. A fight with an enemy in sight has 0.75 or more, and comes before the zone.
      local task = BotAPI.AddCaptureTaskToBot(player.Vehicle.thinkLogic)
      task.ZoneId = self.battle.zone
      task.Weight = 0.3 + 0.3 * math.random()
    end)
    self:Spawn(member, pool[math.random(#pool)])
  end
end

-- Takes a participant into the battle, and sees to its return.
function M:Join(player)
  local member = { player = player }
  ModeAPI.AddBattlePlayer(player)
  player.OnVehicleLoaded:AddListener(function()
    if not self.battle.isRunning then ModeAPI.ToggleVehicleLockState(true, player.Vehicle) end
  end)
  player.OnVehicleDestroyed:AddListener(function()
    member.returnsAt = GameTime.Now + (member.pool and RETURN_SECONDS or WRECK_SECONDS)
  end)
  table.insert(self.battle.players, member)
  return member
end

function M:Spawn(member, vehicle)
  PointAPI.AsyncSpawn(ESpawnPointType.OnGround, member.player:GetTeam(), function(point)
    member.player:CreateVehicle(vehicle, point.Position, point.Rotation)
  end)
end

-- The battle -------------------------------------------------------------------------------------------------------------------------

function M:Begin()
  self.battle.isRunning = true
  for _, member in ipairs(self.battle.players) do
    if member.player.IsAlive then ModeAPI.ToggleVehicleLockState(false, member.player.Vehicle) end
  end
end

-- Called four times a second.
function M:OnUpdated()
  local battle = self.battle
  if not battle or not battle.isRunning then return end

  local inside = { own = 0, enemy = 0 }
  local own = TeamAPI.GetEnemyTeam() == Team.blue and Team.red or Team.blue
  for _, member in ipairs(battle.players) do
    local player = member.player
    if player.IsAlive and Vector3.Distance(player.Vehicle:GetPosition(), battle.place) <= battle.radius then
      local side = player:GetTeam() == own and "own" or "enemy"
      inside[side] = inside[side] + 1
    end
    if member.returnsAt and GameTime.Now >= member.returnsAt then
      member.returnsAt = nil
      if member.pool then self:Spawn(member, member.pool[math.random(#member.pool)])
      else ModeAPI.ShowPickVehicleUIWithList(true, self.tanks) end
    end
  end

  -- The side with more tanks inside takes the zone. A lead of two or three tanks makes it two or three times as fast; more do not help.
  local lead = inside.own - inside.enemy
  if lead ~= 0 then
    CaptureZoneAPI.CapturingZone(battle.zone, lead > 0 and own or TeamAPI.GetEnemyTeam(), math.min(math.abs(lead), 3) * TICK / CAPTURE_SECONDS)
  end

  battle.ticks = battle.ticks + 1
  if battle.ticks % 4 == 0 then self:Count(own) end
end

-- Once a second.
function M:Count(own)
  local battle = self.battle
  local zone = CaptureZoneAPI.GetCaptureZone(battle.zone)
  if not zone or not zone:IsComplete() then return end

  local side = zone.capturingTeam == own and "own" or "enemy"
  battle[side] = battle[side] + 1
  ModeAPI.UpdateScore(battle.own, battle.enemy, battle.target, battle.target)
  if battle[side] >= battle.target then
    battle.isRunning = false
    ModeAPI.ShowVictoryOrDefeat(side == "own")
  end
end

function M:OnExitMode() self.battle = nil end

return M
