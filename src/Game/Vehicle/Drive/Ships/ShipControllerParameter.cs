using CustomAttributes;

namespace Vantrel.Core;

/// <summary>When an amphibious vehicle switches to its propellers.</summary>
public enum EAutoSwitchShipControllerType { None = 0, WhenCenterOfGravityDrown = 1, WhenAnyCustomPointDrown = 2, WhenAllCustomPointDrown = 3 }

/// <summary>Parameters of a vehicle on water.</summary>
public sealed class ShipControllerParameter
{
    public bool isShip;
    public int massInTon = 12;
    public bool isOverrideDrag;
    public float overrideDrag = 0.1f;
    public bool isOverrideAngularDrag;
    public float overrideAngularDrag = 2.5f;

    /// <summary>Whether the vehicle is amphibious: no ship, but it swims.</summary>
    public bool isShipControllerEnabled;
    public EAutoSwitchShipControllerType autoSwitchShipControllerType;

    /// <summary>Paths of points in the model.</summary>
    public List<string> customAutoEnterShipControllerPointPaths = [];
    [SceneNodePick] public List<string> propellerPointPaths = [];
    public SharedShipEngineData? sharedShipEngineData;
    public SharedShipBuoyancyData? sharedShipBuoyancyData;

    /// <summary>Both are set unless <see cref="FindFault"/> says otherwise.</summary>
    public SharedShipEngineData Engine => sharedShipEngineData!;
    public SharedShipBuoyancyData Buoyancy => sharedShipBuoyancyData!;

    public ShipControllerParameter Clone() => (ShipControllerParameter)MemberwiseClone();

    /// <summary>The reason why nothing can swim with these parameters, or null.</summary>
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
