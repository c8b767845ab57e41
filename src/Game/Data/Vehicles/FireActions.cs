namespace Vantrel.Core;

/// <summary>Something that a gun does around its shots. Each gun has a copy of its own.</summary>
public abstract class TankFireActionData : RecordAsset
{
    public abstract void OnIntialized(TankFire tankFire);

    public abstract void OnBeforeFired();
    public abstract void OnAfterFired();
}

/// <summary>Makes a turret behave differently from others; the turret looks for the kinds it knows.</summary>
public abstract class TurretActionData : ToolBarScriptableObject;

/// <summary>A tank destroyer: the hull helps to aim.</summary>
[StoredName("TDTurretAction")]
public class TDTurretAction : TurretActionData;

/// <summary>Artillery.</summary>
[StoredName("SPGTurretAction")]
public sealed class SPGTurretAction : TDTurretAction
{
    public float maxDistance = 450;
}

/// <summary>Lays the gun by tilting the hull on its suspension.</summary>
[StoredName("StrvTurretAction")]
public sealed class StrvTurretAction : TDTurretAction
{
    /// <summary>Changes while the vehicle attacks, as a share.</summary>
    public float attackModeMaxSpeedBuff = -0.75f;
    public float attackModeMinSpeedBuff = -0.75f;
    public float attackModeReloadSpeedBuff = -0.25f;

    /// <summary>Travel of the suspension that serves for aiming.</summary>
    public float attackingSuspension = 0.5f;

    /// <summary>Never above <see cref="attackingSuspension"/>.</summary>
    public float wheelElevateClamp = 0.45f;
    public float maxElevateAnglePerSecond = 0.1f;

    /// <summary>How the pitch of the hull is controlled: proportional, integral, derivative.</summary>
    public Vector3 autoPidFactors = new(3, 0, 2.5f);
}

public enum eEnergyVFXType { Emit = 0, LineRenderer = 1 }

/// <summary>How the beam of an energy weapon looks and sounds.</summary>
[StoredName("TankFireEnergyVFX")]
public sealed class TankFireEnergyVFX : RecordAsset
{
    public eEnergyVFXType energyVFXType;

    /// <summary>Names of pooled effects.</summary>
    public string energyVFX = "";
    public string[] overrideEnergyVFXs = [];
    public SoundEventRef energySoundEvent;
    public SoundEventRef aiEnergySoundEvent;
}

/// <summary>What armour is made of.</summary>
[StoredName("ArmorMaterial")]
public sealed class ArmorMaterial : RecordAsset
{
    public float kineticMaterialCoff = 1;
}
