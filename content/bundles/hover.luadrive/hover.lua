-- Carries a vehicle on a cushion of air. Four rays feel the ground below its corners; there are no wheels.
local M = Vehicle()

M.modName = "Hover drive"
M.author = "Tarnhold"

-- Each vehicle can give its own values for these.
M.height = 0.9          -- of the cushion, in metres
M.halfWidth = 1.4       -- from the middle to its edge
M.halfLength = 2.8
M.topSpeed = 60         -- km/h
M.reverseShare = 0.4    -- of the top speed
M.acceleration = 4      -- metres a second each second
M.turnSpeed = 55        -- degrees a second
M.hasBrake = true

local LIFT = 26         -- of a cushion that is pressed flat: so many times the vehicle's mass
local SOFTNESS = 5      -- takes the swing out of it
local REACH = 0.6       -- the rays begin so far above the cushion, inside the hull
local GRIP = 1.1        -- how soon it stops sliding sideways, a second

local UP, FORWARD, RIGHT = Vector3(0, 1, 0), Vector3(0, 0, 1), Vector3(1, 0, 0)

local function clamp(value, most) return math.max(-most, math.min(most, value)) end

-- The four corners in the vehicle's own space.
function M:OnStarted()
  self.corners = {}
  for _, side in ipairs({ -1, 1 }) do
    for _, ending in ipairs({ -1, 1 }) do
      self.corners[#self.corners + 1] = Vector3(side * self.halfWidth, self.height + REACH, ending * self.halfLength)
    end
  end
end

-- What reaches the propeller: 1 when all is well, 0 when engine or transmission is out of order.
function M:GetPower()
  if not self.vehicleState.isEngineRunning then return 0 end
  return math.max(0, math.min(1, self.EnginePowerBuffedCoff:GetBuffValue(1) * self.TransmissionPowerBuffedCoff:GetBuffValue(1)))
end

-- Presses the vehicle up at each corner that is near the ground. Gives the share of corners that are.
function M:Lift(body, position, rotation, power)
  local up, carried = rotation * UP, 0
  for _, corner in ipairs(self.corners) do
    local from = position + rotation * corner
    local isHit, hit = PhysicsAPI.Raycast(from, -up, self.height + REACH, PhysicsAPI.EnvironmentMasks)
    if isHit then
      local pressed = 1 - (hit.Distance - REACH) / self.height
      local rising = Vector3.Dot(body:GetPointVelocity(from), up)
      -- A weak engine lets it sink until it drags over the ground.
      local push = math.max(0, LIFT * pressed * (0.45 + 0.55 * power) - SOFTNESS * rising)
      body:AddForceAtPosition(hit.Normal * (push * body.Mass / #self.corners), from)
      carried = carried + 1 / #self.corners
    end
  end
  return carried
end

function M:OnFixedUpdated()
  local body, input = self.vehicleState and self.vehicleState.rigid, self.vehicleInput
  if not body or self.vehicle and self.vehicle.IsDestroyed then return end

  local position, rotation = body.Position, body.Rotation
  local power = self:GetPower()
  local carried = self:Lift(body, position, rotation, power)

  local velocity = body.Velocity
  local forward, right = rotation * FORWARD, rotation * RIGHT
  local speed = Vector3.Dot(velocity, forward)
  local throttle, steer = 0, 0
  if input.canControl and power > 0 then throttle, steer = input.accelG, clamp(input.steerG + input.extraSteerG, 1) end

  -- The propeller also works in the air, but less when it has nothing to push against.
  local wanted = throttle * power * self.topSpeed / 3.6
  if throttle < 0 then wanted = wanted * self.reverseShare end
  local push = clamp((wanted - speed) * 1.5, self.acceleration * (throttle ~= 0 and power or 0.4)) * (0.3 + 0.7 * carried)
  body:AddForce((forward * push - right * (Vector3.Dot(velocity, right) * GRIP * carried)) * body.Mass)

  local up = rotation * UP
  local spin = Vector3.Dot(body.AngularVelocity, up)
  body:AddTorque(up * ((steer * math.rad(self.turnSpeed) * power - spin) * 4), ForceMode.Acceleration)

  self:Report(speed, throttle)
end

-- What the displays and the sound of the engine read.
function M:Report(speed, throttle)
  local output = self.vehicleOutput
  output.currentSpeed = speed * 3.6
  output.reversing = speed < -0.5
  output.speedPercentage = math.min(100, math.abs(speed * 3.6) / self.topSpeed * 100)
  output.rpmPercentage = math.min(100, 30 + 70 * math.max(math.abs(throttle), output.speedPercentage / 100))
  output.rpm = 900 + 21 * output.rpmPercentage
end

return M
