namespace Vantrel.Engine;

/// <summary>Processing of a control's value for an action: scale and dead zone.</summary>
public readonly record struct ValueShape(Vector2 Scale, bool HasRestZone)
{
    public static readonly ValueShape None = new(Vector2.One, false);

    public Vector2 Apply(Vector2 value)
    {
        if (HasRestZone)
            value = new Vector2(WithoutRest(value.X), WithoutRest(value.Y));
        return value * Scale;
    }

    /// <summary>Applies the inner and outer dead zone to one axis.</summary>
    private static float WithoutRest(float value)
    {
        float reach = (Math.Abs(value) - Gamepad.DeadZone) / (Gamepad.OuterDeadZone - Gamepad.DeadZone);
        return Math.Sign(value) * Math.Clamp(reach, 0, 1);
    }
}
