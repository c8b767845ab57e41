-- One tank against another of the same type, inside a ring.
local field = require "user.lib.field"

local M = GameMode()
M.modName = "Duel"
M.author = "Tarnhold"
M.description = "One against one. Stay inside the ring."

function M:IsEnableMinimap() return true end

-- The game calls this when the player has chosen the mode.
function M:OnStartMode()
  self.fighters = nil
  ModeAPI.LoadBattleScene(nil, function()
    ModeAPI.LoadBattleUI(function()
      -- Aircraft start in the air, so the middle of all starts may lie there, too.
      self.middle = field.ground((PointAPI.GetTeamSpawnCenter(Team.red) + PointAPI.GetTeamSpawnCenter(Team.blue)) / 2)
      field.mark(self.middle, DUEL.RADIUS)
      TeamAPI.SetPlayerTeamAsRedTeam()
      ModeAPI.RegisterPickVehicleCallBack(function(pick) self:Begin(pick.VehicleInfo) end)
      ModeAPI.ShowPickVehicleUI(true)
    end)
  end)
end

-- What the game asks of a player that a script defines.
local function opponent(vehicle)
  return {
    IsLocalPlayer = function() return false end,
    GetNewVehicle = function(_, position, rotation, onPreBind)
      return SpawnVehicleAPI.CreateLocalBot(vehicle, position, rotation, Team.blue, false, false, onPreBind)
    end,
  }
end

function M:Begin(vehicle)
  if self.fighters or not vehicle then return end
  self.vehicle = vehicle

  local own = BattlePlayerAPI.CreateOfflineMainPlayer()
  local other = BattlePlayerAPI.CreateLuaCustomPlayer(1, "Second", opponent(vehicle))
  other.BotTeam = Team.blue
  self.fighters = { { player = own, wins = 0 }, { player = other, wins = 0 } }

  for i, fighter in ipairs(self.fighters) do
    ModeAPI.AddBattlePlayer(fighter.player)
    fighter.player.OnVehicleDestroyed:AddListener(function()
      -- Both can be lost at once, and the first of them may have decided the duel.
      if self.fighters then self:OnLost(self.fighters[3 - i]) end
    end)
  end
  self:StartRound()
end

function M:StartRound()
  self.nextRound = nil
  for i, start in ipairs(field.starts(self.middle, DUEL.RADIUS * 0.7)) do
    local fighter = self.fighters[i]
    fighter.outside = 0
    fighter.player:CreateVehicle(self.vehicle, start.position, start.rotation)
  end
  self:ShowScore()
end

function M:ShowScore()
  ModeAPI.UpdateScore(self.fighters[1].wins, self.fighters[2].wins, DUEL.WINS, DUEL.WINS)
end

function M:OnLost(winner)
  if self.nextRound then return end
  winner.wins = winner.wins + 1
  self:ShowScore()
  if winner.wins >= DUEL.WINS then
    ModeAPI.ShowVictoryOrDefeat(winner == self.fighters[1])
    self.fighters = nil
  else
    self.nextRound = GameTime.Now + 6
  end
end

-- Four times a second.
function M:OnUpdated()
  if not self.fighters then return end
  if self.nextRound then
    if GameTime.Now >= self.nextRound then
      for _, fighter in ipairs(self.fighters) do
        if fighter.player.IsAlive then fighter.player.Vehicle:ManualDestroy() end
      end
      self:StartRound()
    end
    return
  end

  for _, fighter in ipairs(self.fighters) do
    local player = fighter.player
    if player.IsAlive then
      local isOutside = Vector3.Distance(player.Vehicle:GetPosition(), self.middle) > DUEL.RADIUS
      fighter.outside = isOutside and fighter.outside + 0.25 or 0
      if fighter.outside > DUEL.SECONDS_OUTSIDE then player.Vehicle.basePawn:OnDeadActionCalled(EDeadActionType.Normal) end
    end
  end
end

return M
