namespace Vantrel.Core;

/// <summary>The parts of one aircraft, for everybody who needs one.</summary>
public sealed partial class FlightComponents
{
    public FlightSimulation? flightSimulation;
    public RigidBody? rigid;

    /// <summary>Group by group; a weapon's place here is the number that the ids of its shots carry.</summary>
    public List<FlightFireSystem> fireSystems = [];
    public List<TurretController> turretControllers = [];
    public FlightReferenceManager? referenceManager;
    public IPawn? BasePawn;

    /// <summary>All its turrets point at this.</summary>
    public Transform? turretTarget;

    /// <summary>Null unless the local player looks out of this aircraft.</summary>
    public Camera? mainCamera;
    public FlightCamera? flightCamera;

    /// <summary>Null for aircraft on show.</summary>
    public Identity? identity;
    public List<FlightFireSndxComponent> sndxComponents = [];
    public List<MeshRenderer> meshRenders = [];

    /// <summary>Holds or releases the three triggers.</summary>
    /// <param name="guns">Of all kinds.</param>
    /// <param name="bombs">They only fall.</param>
    /// <param name="rockets">Guided ones, too.</param>
    /// <param name="torpedoes">They hang on the trigger for rockets, unless a bot wants something else.</param>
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
