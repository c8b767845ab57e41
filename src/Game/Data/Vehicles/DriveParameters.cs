using CustomAttributes;

namespace Vantrel.Core;

public enum TrackAxis { Y = 0, X = 1 }

/// <summary>With a single flow, a vehicle turns by slowing one track; with two, its tracks can run in opposite directions.</summary>
public enum TransmissionFlowType { Single = 0, Dual = 1 }

/// <summary>How a tracked or wheeled vehicle drives.</summary>
[LuaApi]
public sealed class TankControllerParameter
{
    /// <summary>Template of the road wheels, except those whose <see cref="SteerData"/> has another.</summary>
    public SceneObject? TankWheelCollider;

    /// <summary>
    /// How many times larger the road wheels are than <see cref="TankWheelCollider"/>, since players can stretch the hull of a design.
    /// </summary>
    [NotStored] public float wheelScale = 1;

    /// <summary>In kilograms.</summary>
    public int Mass;
    public float animationScale = 1;

    /// <summary>Factor on the distance driven, for the movement of the track's links.</summary>
    public float trackDeltaMetreScale = 1;
    public VehicleTrackData? TrackData;
    public TrackAxis trackAxis;
    public bool isWheelVehicle;
    public SteerableWheel[] steerableWheels = [];
    public EngineAction? engineAction;
    public bool isSupportPhysicTrack;

    /// <summary>Engine data that several vehicles share. If it is set, it replaces the engine values of this record.</summary>
    public SharedEngineData? sharedEngineData;
    public VehicleEngineSndxSoundData? vehicleEngineSndxSoundData;

    /// <summary>Share of the torque by speed in km/h.</summary>
    public AnimationCurve engineTorqueCurve = AnimationCurve.Line(0, 1, 60, 0);
    public float engineTorque = 3500;
    public float reversingEngineTorque = 3500;
    public float brakeTorque = 5000;
    public bool enableReverseEngineTorqueCurve;
    public AnimationCurve reverseEngineTorqueCurve = AnimationCurve.Line(0, 1, 60, 0);
    public GearParameter gearParameter = new();

    /// <summary>Forwards, in km/h.</summary>
    public float maxSpeed = 60;

    /// <summary>Backwards, in km/h.</summary>
    public float minSpeed = 15;
    public float steerTorque = 5;

    /// <summary>In degrees per second.</summary>
    public float maxAngularVelocity = 35;
    public float angularVelocitySmoothTime = 1;
    public TransmissionFlowType transmissionFlowType;

    /// <summary>Width of the marks on the ground.</summary>
    [NotStored] public float markWidth = 0.8f;

    public bool noSharedEngineData => sharedEngineData is null;

    /// <summary>Makes a copy, which shares nested records and curves with the original.</summary>
    public TankControllerParameter Clone() => (TankControllerParameter)MemberwiseClone();

    /// <summary>Gives it an ordinary gearbox.</summary>
    public void InitGear()
    {
        gearParameter.gears = GearUtil.GetInitialGears(gearParameter, maxSpeed);
        gearParameter.enableGear = true;
    }

    /// <summary>Copies the values that a shared engine does not replace.</summary>
    public void CopyHullFrom(TankControllerParameter source)
    {
        TankWheelCollider = source.TankWheelCollider;
        wheelScale = source.wheelScale;
        Mass = source.Mass;
        animationScale = source.animationScale;
        trackDeltaMetreScale = source.trackDeltaMetreScale;
        TrackData = source.TrackData;
        trackAxis = source.trackAxis;
        isWheelVehicle = source.isWheelVehicle;
        markWidth = source.markWidth;
        steerableWheels = source.steerableWheels;
        engineAction = source.engineAction;
        isSupportPhysicTrack = source.isSupportPhysicTrack;
    }
}

/// <summary>An engine that several vehicles share.</summary>
[StoredName("SharedEngineData")]
public sealed class SharedEngineData : ToolBarScriptableObject
{
    public string engineName = "";
    public VehicleEngineSndxSoundData? vehicleEngineSndxSoundData;
    public AnimationCurve engineTorqueCurve = AnimationCurve.Line(0, 1, 60, 0);
    public float engineTorque = 3500;
    public float reversingEngineTorque = 3500;
    public float brakeTorque = 5000;
    public bool enableReverseEngineTorqueCurve;
    public AnimationCurve reverseEngineTorqueCurve = AnimationCurve.Line(0, 1, 60, 0);
    public GearParameter gearParameter = new();
    public float maxSpeed = 60;
    public float minSpeed = 15;
    public float steerTorque = 5;
    public float maxAngularVelocity = 35;
    public float angularVelocitySmoothTime = 1;
    public TransmissionFlowType transmissionFlowType;

    /// <summary>Gives the engine an ordinary gearbox.</summary>
    public void InitGear()
    {
        gearParameter.gears = GearUtil.GetInitialGears(gearParameter, maxSpeed);
        gearParameter.enableGear = true;
    }

    /// <summary>Copies the engine into a vehicle's parameters.</summary>
    public void ApplyTankParam(TankControllerParameter parameters)
    {
        parameters.vehicleEngineSndxSoundData = vehicleEngineSndxSoundData;
        parameters.engineTorqueCurve = engineTorqueCurve;
        parameters.engineTorque = engineTorque;
        parameters.reversingEngineTorque = reversingEngineTorque;
        parameters.brakeTorque = brakeTorque;
        parameters.enableReverseEngineTorqueCurve = enableReverseEngineTorqueCurve;
        parameters.reverseEngineTorqueCurve = reverseEngineTorqueCurve;
        parameters.gearParameter = gearParameter.Clone();
        parameters.maxSpeed = maxSpeed;
        parameters.minSpeed = minSpeed;
        parameters.steerTorque = steerTorque;
        parameters.maxAngularVelocity = maxAngularVelocity;
        parameters.angularVelocitySmoothTime = angularVelocitySmoothTime;
        parameters.transmissionFlowType = transmissionFlowType;
    }

    /// <summary>Copies the engine from a vehicle's parameters.</summary>
    public void CopyFrom(TankControllerParameter parameters)
    {
        vehicleEngineSndxSoundData = parameters.vehicleEngineSndxSoundData;
        engineTorqueCurve = parameters.engineTorqueCurve;
        engineTorque = parameters.engineTorque;
        reversingEngineTorque = parameters.reversingEngineTorque;
        brakeTorque = parameters.brakeTorque;
        enableReverseEngineTorqueCurve = parameters.enableReverseEngineTorqueCurve;
        reverseEngineTorqueCurve = parameters.reverseEngineTorqueCurve;
        gearParameter = parameters.gearParameter.Clone();
        maxSpeed = parameters.maxSpeed;
        minSpeed = parameters.minSpeed;
        steerTorque = parameters.steerTorque;
        maxAngularVelocity = parameters.maxAngularVelocity;
        angularVelocitySmoothTime = parameters.angularVelocitySmoothTime;
        transmissionFlowType = parameters.transmissionFlowType;
    }
}

/// <summary>The gearbox. The gear's ratio and the final one convert revolutions of the wheels into those of the engine.</summary>
[LuaApi]
public sealed class GearParameter
{
    public bool enableGear;
    public Gear[] gears = [];
    public int totalGears = 5;
    public float finalRatio = 3.23f;

    /// <summary>Seconds to change gears.</summary>
    public float gearShiftingDelay = 0.35f;

    /// <summary>Share of the top speed over which the gears are spread.</summary>
    public float gearShiftingThreshold = 0.75f;
    public float clutchInertia = 0.25f;
    public float gearShiftUpRPM = 1300;
    public float gearShiftDownRPM = 800;
    public float engineInertia = 0.15f;
    public float minEngineRPM = 600;
    public float maxEngineRPM = 1500;

    public GearParameter Clone() => (GearParameter)MemberwiseClone();

    public struct Gear
    {
        public float maxRatio;

        /// <summary>In km/h.</summary>
        public int targetSpeedForNextGear;
    }
}

/// <summary>Wheels with their own settings for steering and drive.</summary>
public sealed class SteerableWheel
{
    /// <summary>Paths of the wheels in the model.</summary>
    [SceneNodePick] public string[] wheels = [];
    public SteerData steerData = new();
}

public sealed class SteerData
{
    /// <summary>Template of these wheels. If null, they are copies of the same template as the road wheels.</summary>
    public SceneObject? wheelCollider;
    public bool isMotor;
    public bool isSteerable;
    public float maxSteerAngle;
}

/// <summary>An automatic action of a vehicle's engine. Each vehicle has its own copy.</summary>
public abstract class EngineAction : RecordAsset
{
    public abstract void OnIntialized(TrackController trackController);

    public abstract void OnUpdated();
    public abstract void OnFixedUpdated();
}

public enum CarControllerType { NPhysic = 0, RCC = 1 }

public sealed class CarControllerParameter
{
    public bool isCar;
    public CarControllerType carControllerType;

    public CarControllerParameter Clone() => (CarControllerParameter)MemberwiseClone();
}
