namespace Vantrel.Core.Data;

/// <summary>A pair of tyres that the player has placed by hand. They can drive and steer.</summary>
public class TireProperty
{
    public ToggleProperty isMotor = new(true);
    public ToggleProperty isSteerable = new();
    public FloatClampToggleableProperty maxSteerAngle = new(30);
    public FloatClampToggleableProperty radius = new(0.3f);

    /// <summary>Number of wheels side by side.</summary>
    public IntClampToggleableProperty perAxle = new(1);
    public FloatClampToggleableProperty spacingOnAxle = new(0.15f);
    public FloatClampToggleableProperty width = new(0.14f);

    /// <summary>Ground contact of the right tyre. The left one is mirrored.</summary>
    public Vector3Property position = new(new SerializeVector3(1.5f, 0, 4));

    public TireProperty() => SetPropertyInfos();

    public void SetPropertyInfos()
    {
        maxSteerAngle.SetRange(0, 90);
        radius.SetRange(0.1f, 1.5f);
    }

    public virtual TireProperty Clone()
    {
        var copy = new TireProperty();
        copy.isMotor.SetValue(isMotor.GetValue());
        copy.isSteerable.SetValue(isSteerable.GetValue());
        copy.maxSteerAngle.SetValue(maxSteerAngle.GetValue());
        copy.radius.SetValue(radius.GetValue());
        copy.perAxle.SetValue(perAxle.GetValue());
        copy.spacingOnAxle.SetValue(spacingOnAxle.GetValue());
        copy.width.SetValue(width.GetValue());
        copy.position.SetValue(position.GetValue());
        return copy;
    }
}
