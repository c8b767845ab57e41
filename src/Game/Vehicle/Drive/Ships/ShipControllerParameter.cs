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
    public List<string> propellerPointPaths = [];
    public SharedShipEngineData? sharedShipEngineData;
    public SharedShipBuoyancyData? sharedShipBuoyancyData;

    public ShipControllerParameter Clone() => (ShipControllerParameter)MemberwiseClone();
}
