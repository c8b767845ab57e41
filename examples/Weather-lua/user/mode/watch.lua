-- A mode without a fight: the player flies over a map and watches the sky.
local M = GameMode()
M.modName = "Sky watch"
M.author = "Tarnhold"
M.description = "Fly over a map and watch the weather."

function M:OnStartMode()
  ModeAPI.LoadBattleScene(nil, function()
    local start = PointAPI.GetTeamSpawnCenter(Team.red) + Vector3(0, 40, 0)
    BattlePlayerAPI.CreateFreeCameraPlayer(1, start, Quaternion.Euler(10, 0, 0), nil)
    ModeAPI.LoadBattleUI(function() ModeAPI.ToggleScore(false) end)
  end)
end

return M
