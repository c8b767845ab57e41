namespace Vantrel.Core.Data;

/// <summary>A trailer: a part on wheels of its own that the vehicle tows.</summary>
[StoredName("DIYTrailerData")]
public sealed class DIYTrailerData : DIYBaseData
{
    /// <summary>The trailer's own hitch, and the hitch that it offers to another trailer.</summary>
    public VehicleObjectTransformData attachPoint;
    public VehicleObjectTransformData attachablePoint;

    public TrailerParameter trailerParmeter = new();
    public AssetProp defaultWheelCollider = new();
    public List<TrailerWheelConfig> trailerWheelConfigList = [];

    protected override DIYUserCustomizeBaseProperty CreateOwnProperty()
    {
        var values = new DIYUserCustomizeTrailerProperty();
        values.drag.SetValue(trailerParmeter.drag);
        values.angularDrag.SetValue(trailerParmeter.angularDrag);
        values.lowAngularXLimit.SetValue(trailerParmeter.lowAngularXLimit);
        values.highAngularXLimit.SetValue(trailerParmeter.highAngularXLimit);
        values.angularYLimit.SetValue(trailerParmeter.angularYLimit);
        values.angularZLimit.SetValue(trailerParmeter.angularZLimit);
        return values;
    }

    public static float GetWheelMassScale(DIYUserDefined.Rule rule) =>
        Properties<DIYUserCustomizeTrailerProperty>(rule) is { wheelMassScale.isEnabled: true } own ? own.wheelMassScale.GetValue() : 1;

    /// <summary>
    /// The parameters of the placed trailer. For an untouched trailer this is the part's own record, which must not be changed.
    /// </summary>
    public TrailerParameter GetTrailerParam(DIYUserDefined.Rule rule)
    {
        if (Properties<DIYUserCustomizeTrailerProperty>(rule) is not { } own)
            return trailerParmeter;

        TrailerParameter trailer = trailerParmeter.Clone();
        if (own.massScale.isEnabled)
            trailer.mass *= own.massScale.GetValue();
        Apply(own.drag, ref trailer.drag);
        Apply(own.angularDrag, ref trailer.angularDrag);
        Apply(own.lowAngularXLimit, ref trailer.lowAngularXLimit);
        Apply(own.highAngularXLimit, ref trailer.highAngularXLimit);
        Apply(own.angularYLimit, ref trailer.angularYLimit);
        Apply(own.angularZLimit, ref trailer.angularZLimit);
        return trailer;
    }
}
