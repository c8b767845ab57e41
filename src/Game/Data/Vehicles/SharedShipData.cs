using CustomAttributes;

namespace Vantrel.Core;

/// <summary>The buoyancy of a ship's hull.</summary>
[StoredName("SharedShipBuoyancyData")]
[ObjectCreation(typeof(SharedShipBuoyancyData))]
public sealed class SharedShipBuoyancyData : ToolBarScriptableObject
{
    public Vector3 drag = new(4, 1, 0);
    public float angularDrag = 0.2f;
    public float waterSinkStrengthRatio = 0.2f;
    public float buoyancyForceStrength = 3;
    public float maximumBuoyancyForce = 15;
    public float buoyancyTorqueStrength = 3;

    /// <summary>Height above the hull's origin at which the water begins to lift it, in metres.</summary>
    public float buoyancyCenterToBottomOffset = -1;
    public float buoyancyObjectLength = 20;

    /// <summary>Depth of the centre of buoyancy at rest, in metres.</summary>
    public float RestingDepth => MathF.Cbrt(GameDataManager.EarthGravity / buoyancyForceStrength);
}

/// <summary>The engine and rudder of a ship.</summary>
[StoredName("SharedShipEngineData")]
[ObjectCreation(typeof(SharedShipEngineData))]
public sealed class SharedShipEngineData : ToolBarScriptableObject
{
    public VehicleEngineSndxSoundData? engineSoundData;
    public float maxSpeedInKnots = 40;
    public float reverseMaxSpeedInKnots = 20;
    public float thrustPower = 1;
    public float reverseThrustPower = 5;
    public float engineMaxRPM = 3000;

    /// <summary>Maximum engine speed in reverse, as a negative number.</summary>
    public float maxReverseRPM = -1500;

    /// <summary>In revolutions per minute, per second.</summary>
    public float engineRpmAccelerationRate = 200;
    public float engineRpmDecelerationRate = 300;
    public float steerPower = 1;
    public float turningHeel = 0.35f;
    public float maxRudderAngle = 35;
    public float rudderAngularVelocity = 3;

    /// <summary>Steering effect, by the fraction of the top speed.</summary>
    public AnimationCurve steerVsVelocityFactor = AnimationCurve.Line(0, 0, 1, 1);
    public AnimationCurve steerVsReverseVelocityFactor = AnimationCurve.Line(0, 0, 1, 1);
}
