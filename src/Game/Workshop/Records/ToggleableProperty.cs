namespace Vantrel.Core.Data;

/// <summary>Tells of any value of a part whether the player has switched it on.</summary>
public interface IToggleableProperty
{
    bool IsOverrideEnabled { get; }

    /// <summary>Whether it has another effect than the same value of an untouched part.</summary>
    bool IsModifiedFrom(object? fallback);

    void ResetFrom(object? fallback);
}

/// <summary>
/// A value of a placed part, with a switch: the part keeps its own value until the player switches this one on. Files hold
/// the switch and the value; the record that owns it sets ranges again after each reading.
/// </summary>
public class ToggleableProperty<T> : IToggleableProperty
{
    public bool isEnabled;
    public T value = default!;

    public ToggleableProperty()
    {
    }

    public ToggleableProperty(T value) => this.value = value;

    /// <summary>Other rows of the inspector come and go with this value.</summary>
    [field: NotStored] public bool refreshOnChanged { get; set; }

    public virtual bool IsOverrideEnabled => isEnabled;

    public virtual void SetValue(T givenValue) => value = givenValue;

    public virtual T GetValue() => value;

    /// <summary>Switches it on or off. Off, it is what the part has, also for those who never ask for the switch.</summary>
    /// <param name="isOn">Whether the player's value is to hold.</param>
    /// <param name="own">The value of an untouched part, if there is one.</param>
    public void Switch(bool isOn, ToggleableProperty<T>? own)
    {
        isEnabled = isOn;
        if (!isOn && own is not null)
            value = own.value;
    }

    /// <summary>False if the switch is all there is to it.</summary>
    public virtual bool IsInputFieldRequired() => true;

    bool IToggleableProperty.IsModifiedFrom(object? fallback) => IsModifiedFrom(fallback as ToggleableProperty<T>);

    void IToggleableProperty.ResetFrom(object? fallback) => ResetFrom(fallback as ToggleableProperty<T>);

    /// <summary>Whether it has another effect than <paramref name="fallback"/>, the value of an untouched part.</summary>
    public virtual bool IsModifiedFrom(ToggleableProperty<T>? fallback)
    {
        if (fallback is null)
            return false;
        if (isEnabled != fallback.isEnabled)
            return true;
        return isEnabled && !EqualityComparer<T>.Default.Equals(GetValue(), fallback.GetValue());
    }

    public void ResetFrom(ToggleableProperty<T>? fallback)
    {
        if (fallback is null)
            return;

        SetValue(fallback.GetValue());
        isEnabled = fallback.isEnabled;
    }
}
