using CustomAttributes;

namespace Vantrel.Core;

/// <summary>When a vehicle that both drives and swims goes over to its propellers.</summary>
public enum EAutoSwitchShipControllerType { None = 0, WhenCenterOfGravityDrown = 1, WhenAnyCustomPointDrown = 2, WhenAllCustomPointDrown = 3 }

/// <summary>How a vehicle moves on water.</summary>
public sealed class ShipControllerParameter
{
    public bool isShip;
    public int massInTon = 12;
    public bool isOverrideDrag;
    public float overrideDrag = 0.1f;
    public bool isOverrideAngularDrag;
    public float overrideAngularDrag = 2.5f;

    /// <summary>No ship, but it swims.</summary>
    public bool isShipControllerEnabled;
    public EAutoSwitchShipControllerType autoSwitchShipControllerType;

    /// <summary>Places inside the model.</summary>
    public List<string> customAutoEnterShipControllerPointPaths = [];
    [SceneNodePick] public List<string> propellerPointPaths = [];
    public SharedShipEngineData? sharedShipEngineData;
    public SharedShipBuoyancyData? sharedShipBuoyancyData;

    /// <summary>Both are there unless <see cref="FindFault"/> says otherwise.</summary>
    public SharedShipEngineData Engine => sharedShipEngineData!;
    public SharedShipBuoyancyData Buoyancy => sharedShipBuoyancyData!;

    public ShipControllerParameter Clone() => (ShipControllerParameter)MemberwiseClone();

    /// <summary>Why nothing can swim by these numbers, or null.</summary>
    public string? FindFault() => this switch
    {
        { sharedShipEngineData: null } => "it has no sharedShipEngineData",
        { sharedShipBuoyancyData: null } => "it has no sharedShipBuoyancyData",
        { Engine: not { maxSpeedInKnots: > 0, reverseMaxSpeedInKnots: > 0 } } => "maxSpeedInKnots and reverseMaxSpeedInKnots must be above 0",
        { Engine: not { engineMaxRPM: > 0, maxReverseRPM: < 0 } } => "engineMaxRPM must be above 0 and maxReverseRPM below",
        { Engine: not { maxRudderAngle: > 0, rudderAngularVelocity: >= 0, engineRpmDecelerationRate: >= 0 } } =>
            "maxRudderAngle must be above 0, and neither rudder nor engine may have a negative rate",
        _ => null
    };
}
