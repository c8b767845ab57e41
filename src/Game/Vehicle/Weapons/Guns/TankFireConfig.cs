namespace Vantrel.Core;

public struct TankFireConfig
{
    public BaseInitSystem? initSystem;
    public long fireIndex;
    public ITankFireParamProvider? tankFireParamProvider;

    /// <summary>Takes the recoil; null for the vehicle's own body.</summary>
    public RigidBody? attachedRigidbody;
    public Transform? fireRecoilPoint;
    public Transform? mainBody;

    /// <summary>The muzzle of the first barrel, where its flash shows, and what jumps back.</summary>
    public Transform? ffPoint;
    public Transform? fireEffectPoint;
    public Transform? gunDym;

    /// <summary>What sits on the gun itself, and is told which gun that is.</summary>
    public IReadOnlyList<VehicleAttachmentMonoComponent>? attachments;

    /// <summary>Every gun but the main one.</summary>
    public bool isExtraTurret;

    /// <summary>Artillery: the gun is laid by the point to hit.</summary>
    public bool isAutoCalculateGravity;
}
