-- The player holds the middle of the map against tanks that come one after the other, at first 42 seconds apart, in the end 12.
local M = GameMode()
M.modName = "Hold the hill"
M.author = "Tarnhold"
M.description = "Stay near the middle for two minutes in all. The attackers do not stop coming."

local RADIUS, SECONDS_TO_HOLD, LIVES = 60, 120, 3

function M:IsEnableMinimap() return true end

function M:OnStartMode()
  self.player = nil
  ModeAPI.LoadBattleScene(nil, function()
    ModeAPI.LoadBattleUI(function()
      self.middle = (PointAPI.GetTeamSpawnCenter(Team.red) + PointAPI.GetTeamSpawnCenter(Team.blue)) / 2
      -- Some start in the air.
      self.middle = self:PlaceAt(0, 0)
      TeamAPI.SetPlayerTeamAsRedTeam()
      ModeAPI.RegisterPickVehicleCallBack(function(pick) self:Begin(pick.VehicleInfo) end)
      ModeAPI.ShowPickVehicleUI(true)
    end)
  end)
end

-- On the ground, so far from the middle and in that direction.
function M:PlaceAt(distance, angle)
  local high = self.middle + Vector3(distance * math.sin(angle), 200, distance * math.cos(angle))
  local isHit, hit = PhysicsAPI.Raycast(high, Vector3(0, -1, 0), 500, PhysicsAPI.EnvironmentMasks)
  return isHit and hit.Point or self.middle
end

function M:Begin(vehicle)
  if self.player or not vehicle then return end
  self.vehicle, self.held, self.losses, self.attackers = vehicle, 0, 0, 0
  self.nextAttack = GameTime.Now + 10

  self.player = BattlePlayerAPI.CreateOfflineMainPlayer()
  ModeAPI.AddBattlePlayer(self.player)
  self.player.OnVehicleDestroyed:AddListener(function() self:OnLost() end)
  self.player:CreateVehicle(vehicle, self:PlaceAt(0, 0), Quaternion.Euler(0, 0, 0))
  self:ShowScore()
end

function M:ShowScore()
  ModeAPI.UpdateScore(math.floor(self.held), self.losses, SECONDS_TO_HOLD, LIVES)
end

function M:OnLost()
  self.losses = self.losses + 1
  self:ShowScore()
  if self.losses >= LIVES then self:End(false) else self.nextLife = GameTime.Now + 6 end
end

function M:End(isWon)
  self.player = nil
  ModeAPI.ShowVictoryOrDefeat(isWon)
end

function M:Attack()
  self.attackers = self.attackers + 1
  self.nextAttack = GameTime.Now + math.max(12, 45 - 3 * self.attackers)
  local angle = self.attackers * 2.4
  SpawnVehicleAPI.CreateLocalBot(self.vehicle, self:PlaceAt(350, angle), Quaternion.Euler(0, math.deg(angle) + 180, 0), Team.blue, false, false, nil)
end

-- Four times a second.
function M:OnUpdated()
  if not self.player then return end
  if self.nextLife and GameTime.Now >= self.nextLife then
    self.nextLife = nil
    self.player:CreateVehicle(self.vehicle, self:PlaceAt(0, 0), Quaternion.Euler(0, 0, 0))
  end
  if GameTime.Now >= self.nextAttack then self:Attack() end

  if self.player.IsAlive and Vector3.Distance(self.player.Vehicle:GetPosition(), self.middle) < RADIUS then
    self.held = self.held + 0.25
    self:ShowScore()
    if self.held >= SECONDS_TO_HOLD then self:End(true) end
  end
end

return M
