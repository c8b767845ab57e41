namespace Vantrel.Core;

/// <summary>Three fields that are one vector.</summary>
public sealed class Vector3FieldGroup(FloatField x, FloatField y, FloatField z)
{
    /// <summary>Called with the whole vector when the player has changed a component.</summary>
    public Action<Vector3>? onChanged { get; set; }

    public Vector3 Value { get; private set; }

    public void SetValueWithoutNotify(Vector3 value)
    {
        Value = value;
        x.SetWithoutNotify(value.X);
        y.SetWithoutNotify(value.Y);
        z.SetWithoutNotify(value.Z);
    }

    public void Attach()
    {
        x.Changed += OnX;
        y.Changed += OnY;
        z.Changed += OnZ;
    }

    public void Detach()
    {
        x.Changed -= OnX;
        y.Changed -= OnY;
        z.Changed -= OnZ;
    }

    private void OnX(float part) => Report(Value with { X = part });
    private void OnY(float part) => Report(Value with { Y = part });
    private void OnZ(float part) => Report(Value with { Z = part });

    private void Report(Vector3 value)
    {
        Value = value;
        onChanged?.Invoke(value);
    }
}
