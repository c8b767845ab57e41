namespace Vantrel.Core;

/// <summary>An action of a gun around its shots. Each gun has its own copy.</summary>
public abstract class TankFireActionData : RecordAsset
{
    public abstract void OnIntialized(TankFire tankFire);

    public abstract void OnBeforeFired();
    public abstract void OnAfterFired();
}

/// <summary>Base class of records that change how a turret behaves. The turret's code checks which of them it has.</summary>
public abstract class TurretActionData : ToolBarScriptableObject;

/// <summary>A tank destroyer: the hull turns to aim.</summary>
[StoredName("TDTurretAction")]
public class TDTurretAction : TurretActionData;

/// <summary>Artillery: as with a tank destroyer, the hull turns to aim.</summary>
[StoredName("SPGTurretAction")]
public sealed class SPGTurretAction : TDTurretAction
{
    public float maxDistance = 450;
}

/// <summary>Aims the gun by tilting the hull on its suspension.</summary>
[StoredName("StrvTurretAction")]
public sealed class StrvTurretAction : TDTurretAction
{
    /// <summary>Relative changes of speeds and reload time in attack mode: -0.75 leaves a quarter.</summary>
    public float attackModeMaxSpeedBuff = -0.75f;
    public float attackModeMinSpeedBuff = -0.75f;
    public float attackModeReloadSpeedBuff = -0.25f;

    /// <summary>Suspension travel that is used for aiming.</summary>
    public float attackingSuspension = 0.5f;

    /// <summary>Values above <see cref="attackingSuspension"/> are reduced to it.</summary>
    public float wheelElevateClamp = 0.45f;
    public float maxElevateAnglePerSecond = 0.1f;

    /// <summary>Factors of the PID controller for the hull's pitch.</summary>
    public Vector3 autoPidFactors = new(3, 0, 2.5f);
}

public enum eEnergyVFXType { Emit = 0, LineRenderer = 1 }

/// <summary>Effects and sounds of an energy weapon.</summary>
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

/// <summary>The material of armour.</summary>
[StoredName("ArmorMaterial")]
public sealed class ArmorMaterial : RecordAsset
{
    public float kineticMaterialCoff = 1;
}
