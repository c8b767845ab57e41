namespace Vantrel.Core;

/// <summary>The parts of one ground vehicle: everybody finds its drive, guns, pawn and armour here, without searching.</summary>
public sealed class VehicleComponents
{
    public Identity? identity;
    public IVehiclePawn? baseVehiclePawn;

    /// <summary>Null for vehicles on show.</summary>
    public BattleVehiclePawn? battleVehiclePawn;
    public IPawn? basePawn;

    /// <summary>The armour; a plate's index is its place here.</summary>
    public List<HitBox> HitBoxes = [];
    public RigidBody? rigidbody;
    public List<MeshRenderer> renderers = [];
    public Transform? mainBodyTransform;
}
