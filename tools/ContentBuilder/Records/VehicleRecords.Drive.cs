using Vantrel.Core;

namespace Vantrel.ContentBuilder;

// Records of how vehicles move.
public sealed partial class VehicleRecords
{
    /// <summary>Fraction of its speed that a vehicle loses to the air each second.</summary>
    private const float Drag = 0.1f;

    /// <summary>Angular drag of hulls in the game, per second: that of a boat, and of a tank.</summary>
    private const float BoatTurnDrag = 2.5f, TankTurnDrag = 0.85f;
    private const float Gravity = 9.81f;

    internal TankControllerParameter Drive()
    {
        // Boats and walkers have drives of their own, but lists and bots read mass, speed and turning from these values.
        var drive = new TankControllerParameter
        {
            Mass = (int)file.Mass,
            maxSpeed = file.Engine.Speed,
            minSpeed = file.Legs is not null ? file.Engine.Speed * Gait.ReverseShare :
                file.IsBoat ? ReverseKnots(file.Swim!) / ShipSimComponent.KnotsPerMetreASecond * Conversions.KmhPerMetreASecond : Math.Clamp(file.Engine.Speed * 0.35f, 8, 25),
            maxAngularVelocity = file.Legs?.Turn ?? file.Hover?.Turn ?? (file.IsBoat ? file.Swim!.Turn :
                file.Tyres is { } wheels ? WheelTurnSpeed(wheels) : Balance.HullTurnSpeed(file.Engine.Power, file.Mass)),
            transmissionFlowType = file.Year >= 1942 && file.Nation != "RU" ? TransmissionFlowType.Dual : TransmissionFlowType.Single
        };
        drive.InitGear();
        if (!file.IsBoat)
            drive.vehicleEngineSndxSoundData = Sounds.Engine(Class, file.Engine.Turbine, file.Gear is not null ? "tracks" : file.Tyres is not null ? "tyres" : null);
        if (file.Gear is { } gear)
        {
            drive.TrackData = TrackNodes.Make(gear, WheelTemplate.Lift(gear));
            drive.trackDeltaMetreScale = TrackNodes.TravelScale(gear);
            DriveWheels(drive, gear.Wheels * 2, new TrackBelt(gear).AxleHeight);
        }

        if (file.Tyres is { } tyres)
        {
            drive.isWheelVehicle = true;
            drive.steerableWheels = [.. tyres.Axles.Select((axle, number) => new SteerableWheel
            {
                wheels = [$"VehicleDynamics/{ModelReferences.Tyre(-1, number)}", $"VehicleDynamics/{ModelReferences.Tyre(1, number)}"],
                steerData = new SteerData { isMotor = true, isSteerable = axle.Y != 0, maxSteerAngle = axle.Y }
            })];
            DriveWheels(drive, tyres.Axles.Length * 2, tyres.Radius);
        }

        return drive;
    }

    /// <summary>Maximum turn rate of a rolling hull with steered wheels, in degrees a second.</summary>
    private static float WheelTurnSpeed(TyreFile tyres)
    {
        // At full lock the tyres scrub until the hull rolls at about this speed in m/s, however tight the circle is.
        const float pace = 3.65f;
        float middle = tyres.Axles.Average(static axle => axle.X);
        float bend = tyres.Axles.Sum(axle => (axle.X - middle) * Tan(axle.Y * Matrices.Degree)) / tyres.Axles.Sum(axle => (axle.X - middle) * (axle.X - middle));
        return bend * pace / Matrices.Degree;
    }

    private void DriveWheels(TankControllerParameter drive, int wheels, float radius)
    {
        // All wheels are driven with the full torque, and each pushes with torque / radius. This torque accelerates the vehicle by 1 m/s².
        float torque = file.Mass * radius / wheels;
        drive.engineTorqueCurve = Pull();
        drive.engineTorque = drive.reversingEngineTorque = torque;
        drive.brakeTorque = torque * Balance.Braking;
    }

    /// <summary>The engine's acceleration by speed, in m/s². It compensates for the game's drag.</summary>
    private AnimationCurve Pull()
    {
        float[] speeds = [1, 2, 3, 4, 5, 7, 10, 14, 20, 28, 40, 56, 80];
        return new AnimationCurve(speeds.Select(speed =>
        {
            const float near = 0.1f;
            float share = ShareAt(speed);
            return new CurveKey(speed, share, (share - ShareAt(speed - near)) / near, (ShareAt(speed + near) - share) / near);
        }));

        float ShareAt(float kilometresAnHour)
        {
            float speed = kilometresAnHour / Conversions.KmhPerMetreASecond;
            return Balance.Acceleration(file.Engine.Power, file.Mass, speed) + Drag * speed;
        }
    }

    private ShipControllerParameter Swimming() => file.Swim is not { } swim ? new() : new()
    {
        isShip = file.IsBoat,
        massInTon = (int)Round(file.Mass / 1000),
        isShipControllerEnabled = !file.IsBoat,
        autoSwitchShipControllerType = file.IsBoat ? EAutoSwitchShipControllerType.None : EAutoSwitchShipControllerType.WhenCenterOfGravityDrown,
        sharedShipEngineData = Propellers(swim),
        sharedShipBuoyancyData = Buoyancy(swim)
    };

    private static float ReverseKnots(SwimFile swim) => Min(swim.Knots * 0.7f, 9);

    private SharedShipEngineData Propellers(SwimFile swim)
    {
        // The thrust ends at the top speed; up to there it must be well above the drag. Boats that plane lean into a turn.
        const float reserve = 1.5f, planingKnots = 30;
        float thrust = swim.Knots / ShipSimComponent.KnotsPerMetreASecond * (Drag + Balance.WaterDrag(file.IsBoat)) * reserve;
        return new SharedShipEngineData
        {
            Name = "propellers",
            engineSoundData = Sounds.Propellers(file.IsBoat),
            maxSpeedInKnots = swim.Knots,
            reverseMaxSpeedInKnots = ReverseKnots(swim),
            thrustPower = thrust,
            reverseThrustPower = thrust * 0.6f,
            engineMaxRPM = 2400,
            maxReverseRPM = -1200,
            engineRpmAccelerationRate = file.IsBoat ? 350 : 1500,
            engineRpmDecelerationRate = file.IsBoat ? 700 : 1500,
            steerPower = swim.Turn * Matrices.Degree * (file.IsBoat ? BoatTurnDrag : TankTurnDrag),
            turningHeel = swim.Knots > planingKnots ? -0.9f : 0.35f,
            rudderAngularVelocity = 35,

            // The propellers wash the rudder, so it bites a little even at rest.
            steerVsVelocityFactor = AnimationCurve.Line(0, 0.3f, 0.6f, 1),
            steerVsReverseVelocityFactor = AnimationCurve.Line(0, 0.3f, 1, 0.6f)
        };
    }

    private SharedShipBuoyancyData Buoyancy(SwimFile swim)
    {
        // The lift grows with the cube of a depth. A boat's depth begins below its keel, so that it floats softly; a tank's must end at the
        // tracks, or the water would lift it on the shore.
        float depth = file.IsBoat ? 3 : swim.Draught;
        var buoyancy = new SharedShipBuoyancyData
        {
            Name = "buoyancy",
            drag = new Vector3(1.5f, 2.5f, Balance.WaterDrag(file.IsBoat)),
            buoyancyForceStrength = Gravity / (depth * depth * depth),
            buoyancyCenterToBottomOffset = swim.Draught - depth,
            buoyancyTorqueStrength = 5 / swim.Hold.X,
            buoyancyObjectLength = swim.Length.Y - swim.Length.X
        };
        float hold = 2 * swim.Hold.X * (swim.Hold.Z - swim.Hold.Y) * buoyancy.buoyancyObjectLength, spareLift = buoyancy.maximumBuoyancyForce / Gravity - 1;
        buoyancy.waterSinkStrengthRatio = spareLift * file.Mass / (Balance.FloodedToSink * hold * 1000);
        return buoyancy;
    }

    private LuaVehicleControllerParameter Hovering()
    {
        if (file.Hover is not { } hover)
            return new LuaVehicleControllerParameter();

        (string Name, float Value)[] values =
        [
            ("height", hover.Height), ("halfWidth", hover.Half.X), ("halfLength", hover.Half.Y), ("turnSpeed", hover.Turn), ("topSpeed", file.Engine.Speed),
            ("acceleration", Balance.Acceleration(file.Engine.Power, file.Mass, 3) + Drag * 3)
        ];
        return new LuaVehicleControllerParameter
        {
            isLua = true,
            luaControllableVehicle = new LuaControllableVehicleInstanceData
            {
                luaControllableVehicle = ModScripts.HoverDrive(),
                instanceLuaProperty = new LuaProperty
                {
                    values = [.. values.Select(static value => new LuaProperty.Value
                    {
                        name = value.Name,
                        value = value.Value.ToString("0.###", System.Globalization.CultureInfo.InvariantCulture)
                    })]
                }
            }
        };
    }

    private MechParameter Walking() => file.Legs is not { Jets: var jets } ? new() : new()
    {
        isMech = true,
        timeToFullyTurn = 0.6f,
        hasWalkParticle = true,
        hasWalkSoundEvent = true,
        isFlyable = jets is not null,
        hasFlyAnimation = jets is not null,

        // Half of the file's speed, since the game reaches twice this value.
        flyVelocity = (jets?.Speed ?? 0) / Conversions.KmhPerMetreASecond / 2,
        flyDrag = 1.2f,
        flyAngularVelocity = 75,
        flyUpwardVelocity = 7,
        modeToggleDuration = 0.4f,
        maxFlyHeight = jets?.Height ?? 0,
        fuelTime = jets?.Seconds ?? 0,
        chargeCDTime = 8
    };
}
