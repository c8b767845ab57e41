namespace Vantrel.Core.Data;

public sealed class DIYUserCustomizeTrailerProperty : DIYUserCustomizeBaseProperty
{
    public DisplayTitleLabelProperty TrailerTitleLabel = new("TrailerLabel", true);
    public FloatToggleableProperty massScale = new(1);
    public FloatToggleableProperty drag = new(0.1f);
    public FloatToggleableProperty angularDrag = new(0.2f);

    /// <summary>How far the hitch turns, in degrees.</summary>
    public FloatToggleableProperty lowAngularXLimit = new(-120);
    public FloatToggleableProperty highAngularXLimit = new(120);
    public FloatToggleableProperty angularYLimit = new(60);
    public FloatToggleableProperty angularZLimit = new(60);
    public FloatToggleableProperty wheelMassScale = new(1);

    public override List<string> GetEditableFields(bool isAllFields) =>
    [
        .. base.GetEditableFields(isAllFields), nameof(TrailerTitleLabel), nameof(massScale), nameof(drag), nameof(angularDrag),
        nameof(lowAngularXLimit), nameof(highAngularXLimit), nameof(angularYLimit), nameof(angularZLimit), nameof(wheelMassScale)
    ];
}

/// <summary>A wheel of a trailer.</summary>
public sealed class TrailerWheelConfig
{
    /// <summary>The wheel's object in the model.</summary>
    public string visualWheel = "";

    /// <summary>Collider of the wheel; empty for the default collider.</summary>
    public AssetProp overrideWheelCollider = new();
}
