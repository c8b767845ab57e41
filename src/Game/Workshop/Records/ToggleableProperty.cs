namespace Vantrel.Core.Data;

/// <summary>A value of a part that the player can edit.</summary>
public interface IToggleableProperty
{
    bool IsOverrideEnabled { get; }

    /// <summary>Whether the property counts as modified, compared with that of an untouched part.</summary>
    bool IsModifiedFrom(object? fallback);

    void ResetFrom(object? fallback);
}

/// <summary>
/// A value of a placed part with a switch: usually, the part's own value applies until this one is switched on. Files
/// store the value and the switch; the record that contains the property sets the range, if any.
/// </summary>
public class ToggleableProperty<T> : IToggleableProperty
{
    public bool isEnabled;
    public T value = default!;

    public ToggleableProperty()
    {
    }

    public ToggleableProperty(T value) => this.value = value;

    /// <summary>True if changing this value shows or hides other rows of the inspector.</summary>
    [field: NotStored] public bool refreshOnChanged { get; set; }

    public virtual bool IsOverrideEnabled => isEnabled;

    public virtual void SetValue(T givenValue) => value = givenValue;

    public virtual T GetValue() => value;

    /// <summary>Switches the value on or off. If off, it is reset to the part's own value, for code that ignores the switch.</summary>
    /// <param name="isOn">True to apply the player's value.</param>
    /// <param name="own">The value of an untouched part, if there is one.</param>
    public void Switch(bool isOn, ToggleableProperty<T>? own)
    {
        isEnabled = isOn;
        if (!isOn && own is not null)
            value = own.value;
    }

    /// <summary>Whether the inspector shows a field for the value. False for a property that is only a switch.</summary>
    public virtual bool IsInputFieldRequired() => true;

    bool IToggleableProperty.IsModifiedFrom(object? fallback) => IsModifiedFrom(fallback as ToggleableProperty<T>);

    void IToggleableProperty.ResetFrom(object? fallback) => ResetFrom(fallback as ToggleableProperty<T>);

    /// <summary>Whether the property counts as modified, compared with <paramref name="fallback"/>, that of an untouched part.</summary>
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
