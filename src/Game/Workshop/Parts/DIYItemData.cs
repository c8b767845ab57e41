namespace Vantrel.Core.Data;

/// <summary>A part to put onto or into a vehicle, such as a box, a brick of reactive armour or an engine.</summary>
[StoredName("DIYItemData")]
public sealed class DIYItemData : DIYBaseData
{
    public override bool GetIsModuleReady() => true;

    protected override DIYUserCustomizeBaseProperty CreateOwnProperty() => new DIYUserCustomizeItemProperty();
}

/// <summary>A part that gives the turret a special aiming mode.</summary>
[StoredName("DIYTurretActionData")]
public sealed class DIYTurretActionData : DIYBaseData
{
    public override bool GetIsModuleReady() => true;

    protected override DIYUserCustomizeBaseProperty CreateOwnProperty() => new DIYUserCustomizeTurretActionProperty();
}

/// <summary>A part that rotates by itself, such as the dish of a radar.</summary>
[StoredName("DIYRotatorData")]
public sealed class DIYRotatorData : DIYBaseData
{
    public Axis rotateAxis = Axis.Y;

    /// <summary>Degrees a second.</summary>
    public float rotateSpeed = 5;

    protected override DIYUserCustomizeBaseProperty CreateOwnProperty()
    {
        var values = new DIYUserCustomizeRotatorProperty();
        values.rotateSpeed.SetValue(rotateSpeed);
        return values;
    }

    public float GetRotateSpeed(DIYUserDefined.Rule rule) =>
        Properties<DIYUserCustomizeRotatorProperty>(rule) is { rotateSpeed.isEnabled: true } own ? own.rotateSpeed.GetValue() : rotateSpeed;
}

/// <summary>A charge with which the vehicle can blow itself up.</summary>
[StoredName("DIYSelfExplosionData")]
public sealed class DIYSelfExplosionData : DIYBaseData
{
    public VehicleObjectTransformData explosionPoint;
    public VehicleSelfExplosionParameter explosionParam = new();
}
