namespace Vantrel.Core;

public struct TankFireConfig
{
    public BaseInitSystem? initSystem;
    public long fireIndex;
    public ITankFireParamProvider? tankFireParamProvider;

    /// <summary>The body that takes the recoil; null for the vehicle's own.</summary>
    public RigidBody? attachedRigidbody;
    public Transform? fireRecoilPoint;
    public Transform? mainBody;

    /// <summary>The muzzle of the first barrel, the point of its flash, and the part that recoils.</summary>
    public Transform? ffPoint;
    public Transform? fireEffectPoint;
    public Transform? gunDym;

    /// <summary>Attachments on the gun.</summary>
    public IReadOnlyList<VehicleAttachmentMonoComponent>? attachments;

    /// <summary>True for every gun but the main one.</summary>
    public bool isExtraTurret;

    /// <summary>True for artillery: the player's shots are not corrected for drop.</summary>
    public bool isAutoCalculateGravity;
}
