namespace Vantrel.Core;

/// <summary>References to the parts of one aircraft.</summary>
public sealed partial class FlightComponents
{
    public FlightSimulation? flightSimulation;
    public RigidBody? rigid;

    /// <summary>All weapons, group by group. The ids of a weapon's shots contain its index in this list.</summary>
    public List<FlightFireSystem> fireSystems = [];
    public List<TurretController> turretControllers = [];
    public FlightReferenceManager? referenceManager;
    public IPawn? BasePawn;

    /// <summary>The point at which all turrets of the aircraft aim.</summary>
    public Transform? turretTarget;

    /// <summary>The camera with which the player looks out of this aircraft; null if there is none.</summary>
    public Camera? mainCamera;
    public FlightCamera? flightCamera;

    /// <summary>The aircraft's identity for nameplates, maps and bots; null for aircraft on display.</summary>
    public Identity? identity;
    public List<FlightFireSndxComponent> sndxComponents = [];
    public List<MeshRenderer> meshRenders = [];

    /// <summary>Holds or releases the triggers.</summary>
    /// <param name="guns">Machine guns and cannon.</param>
    /// <param name="bombs">Weapons that fall, without a motor.</param>
    /// <param name="rockets">Including guided ones.</param>
    /// <param name="torpedoes">By default, torpedoes use the trigger for rockets.</param>
    public void SetFirePressed(bool guns, bool bombs, bool rockets, bool? torpedoes = null)
    {
        foreach (FlightFireSystem weapon in fireSystems)
        {
            weapon.isFirePressed.Set(weapon.fireData.IsGun ? guns
                : weapon.fireData.keyType == FlightFireData.KeyType.Bomb ? bombs
                : weapon.GetCurrentBulletFromChain() is ITorpedoType ? torpedoes ?? rockets
                : rockets);
        }
    }
}
