-- Counts what a vehicle, a turret or a gun does. The vehicle's file says which, in the "values" of each use: they become fields here.
-- "vehicle" is the unit, "transform" the place of the part.
local M = Behavior()

M.counts = "metres"
M.label = "Total"

function M:OnStarted()
  self.total = 0
  self.position = self.transform.Position
  self.forward = self.transform.Forward
  if self.counts == "shots" then
    self.vehicle.vehicleComponents.mainTankFire.OnFired:AddListener(function() self.total = self.total + 1 end)
  end
end

function M:OnUpdated()
  if self.counts == "metres" then
    local position = self.transform.Position
    self.total = self.total + Vector3.Distance(position, self.position)
    self.position = position
  elseif self.counts == "degrees" then
    local forward = self.transform.Forward
    self.total = self.total + math.deg(math.acos(math.min(1, Vector3.Dot(forward, self.forward))))
    self.forward = forward
  end
end

-- The vehicle is gone: its player reads what it has done.
function M:OnDestroyed()
  if self.vehicle:IsLocalPlayer() then InformationUtil.SendInformation(self.label, math.floor(self.total) .. " " .. self.counts) end
end

return M
