namespace Vantrel.Core.Data;

/// <summary>A switch without another value.</summary>
public sealed class ToggleProperty : ToggleableProperty<bool>
{
    public ToggleProperty()
    {
    }

    public ToggleProperty(bool isEnabled) => this.isEnabled = isEnabled;

    public override void SetValue(bool givenValue) => isEnabled = givenValue;

    public override bool GetValue() => isEnabled;

    public override bool IsInputFieldRequired() => false;
}

public sealed class FloatToggleableProperty : ToggleableProperty<float>
{
    public FloatToggleableProperty()
    {
    }

    public FloatToggleableProperty(float value) => SetValue(value);

    /// <summary>Ignores NaN and infinity, which would spread through the physics.</summary>
    public override void SetValue(float givenValue)
    {
        if (float.IsFinite(givenValue))
            value = givenValue;
    }
}

/// <summary>A whole number without a range of its own.</summary>
public sealed class IntToggleableProperty : ToggleableProperty<int>
{
    /// <summary>Upper limit for hit points, rounds and millimetres from any file, so that their sums cannot overflow.</summary>
    public const int MaxValue = 10_000;

    public IntToggleableProperty()
    {
    }

    public IntToggleableProperty(int value) : base(value)
    {
    }

    public override int GetValue() => Math.Min(value, MaxValue);
}

/// <summary>A number within a range. A range from 0 to 0 means no limits.</summary>
public sealed class FloatClampToggleableProperty : ToggleableProperty<float>
{
    [NotStored] private float _minValue;
    [NotStored] private float _maxValue;

    public FloatClampToggleableProperty()
    {
    }

    public FloatClampToggleableProperty(float value) => SetValue(value);

    /// <inheritdoc cref="FloatToggleableProperty.SetValue"/>
    public override void SetValue(float givenValue)
    {
        if (!float.IsFinite(givenValue))
            return;

        bool hasRange = _minValue != 0 || _maxValue != 0;
        value = !hasRange ? givenValue : givenValue < _minValue ? _minValue : givenValue > _maxValue ? _maxValue : givenValue;
    }

    /// <summary>Sets the range, and clamps the present value, which may come from any file.</summary>
    public void SetRange(float minValue, float maxValue)
    {
        (_minValue, _maxValue) = (minValue, maxValue);
        SetValue(float.IsFinite(value) ? value : minValue);
    }
}

/// <summary>A whole number within a range. A range from 0 to 0 means no limits, unless it is enforced.</summary>
public sealed class IntClampToggleableProperty : ToggleableProperty<int>
{
    [NotStored] private int _minValue;
    [NotStored] private int _maxValue;
    [NotStored] private bool _isClamped;

    public IntClampToggleableProperty()
    {
    }

    public IntClampToggleableProperty(int value) => SetValue(value);

    public override void SetValue(int givenValue)
    {
        bool hasRange = _isClamped || _minValue != 0 || _maxValue != 0;
        value = !hasRange ? givenValue : givenValue < _minValue ? _minValue : givenValue > _maxValue ? _maxValue : givenValue;
    }

    /// <summary>Sets the range, and clamps the present value unless the range is empty.</summary>
    /// <param name="minValue">Smallest allowed value.</param>
    /// <param name="maxValue">Largest allowed value.</param>
    /// <param name="isClamped">True to enforce the range even if it is 0 to 0, which otherwise means no limits.</param>
    public void SetRange(int minValue, int maxValue, bool isClamped)
    {
        (_minValue, _maxValue, _isClamped) = (minValue, maxValue, isClamped);

        // Do not clamp the value if the range is empty, as for a part without presets.
        if (minValue <= maxValue)
            SetValue(value);
    }

    public int GetMaxValue() => _maxValue;
}

/// <summary>A 16-bit number within a range. A range from 0 to 0 means no limits.</summary>
public sealed class ShortClampToggleableProperty : ToggleableProperty<short>
{
    [NotStored] private short _minValue;
    [NotStored] private short _maxValue;

    public ShortClampToggleableProperty()
    {
    }

    public ShortClampToggleableProperty(short value) => SetValue(value);

    public override void SetValue(short givenValue)
    {
        bool hasRange = _minValue != 0 || _maxValue != 0;
        value = !hasRange ? givenValue : givenValue < _minValue ? _minValue : givenValue > _maxValue ? _maxValue : givenValue;
    }

    /// <inheritdoc cref="FloatClampToggleableProperty.SetRange"/>
    public void SetRange(short minValue, short maxValue)
    {
        (_minValue, _maxValue) = (minValue, maxValue);
        SetValue(value);
    }
}

/// <summary>A choice from a list.</summary>
public sealed class EnumProperty<T> : ToggleableProperty<T> where T : struct, Enum
{
    public EnumProperty()
    {
    }

    public EnumProperty(T value) : base(value)
    {
    }
}

/// <summary>A position, an offset or angles. It always applies, so the inspector shows no switch for it.</summary>
public sealed class Vector3Property : ToggleableProperty<SerializeVector3>
{
    public Vector3Property()
    {
    }

    public Vector3Property(SerializeVector3 value) => SetValue(value);

    public override bool IsModifiedFrom(ToggleableProperty<SerializeVector3>? fallback) => fallback is not null && GetValue() != fallback.GetValue();
}

/// <summary>A text that the inspector never shows.</summary>
public sealed class HiddenStringProperty : ToggleableProperty<string>
{
    public HiddenStringProperty()
    {
    }

    public HiddenStringProperty(string value) => SetValue(value);
}

/// <summary>A text without a switch.</summary>
public sealed class StringProperty
{
    public string value = "";

    public StringProperty()
    {
    }

    public StringProperty(string value) => this.value = value;

    public void SetValue(string givenValue) => value = givenValue;

    public string GetValue() => value;
}
