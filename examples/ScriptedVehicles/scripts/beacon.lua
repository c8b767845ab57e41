-- Turns the part of the model that it sits on.
local M = Behavior()

M.speed = 200   -- degrees a second

function M:OnStarted() self.angle = 0 end

function M:OnUpdated(dt)
  self.angle = (self.angle + self.speed * dt) % 360
  self.transform.LocalRotation = Quaternion.Euler(0, self.angle, 0)
end

return M
