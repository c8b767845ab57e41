/*
 * Keeps a list of bounded numbers that grows and shrinks at its end. The bounds, the minimum size
 * and the value of new entries are not stored but set by code. SetRange passes the bounds to the
 * entries present, and entries or lists that come later get the same ones; until it is called,
 * both bounds are 0.
 */
namespace Vantrel.Core.Data;

/// <summary>A list of numbers within one range, such as the reload times of a drum magazine.</summary>
public sealed class FloatListClampProperty : ToggleableProperty<List<FloatClampToggleableProperty>>
{
    [NotStored] private float _minValue;
    [NotStored] private float _maxValue;
    [NotStored] private float _defaultValue;
    [NotStored] private int _minSize;

    public FloatListClampProperty() => value = [];

    /// <param name="values">Initial values.</param>
    /// <param name="defaultValue">Value of a new entry.</param>
    public FloatListClampProperty(IEnumerable<float>? values, float defaultValue) : this()
    {
        _defaultValue = defaultValue;
        foreach (float x in values ?? [])
            AddProperty(x);
    }

    public void AddProperty() => AddProperty(_defaultValue);

    public void AddProperty(float x)
    {
        var added = new FloatClampToggleableProperty(x);
        added.SetRange(_minValue, _maxValue);
        value.Add(added);
    }

    public void RemoveProperty()
    {
        // With a minimum of 1, a list of 2 loses its last entry, and a list of 1 stays as it is.
        if (value.Count > _minSize)
            value.RemoveAt(value.Count - 1);
    }

    /// <inheritdoc cref="FloatClampToggleableProperty.SetRange"/>
    public void SetRange(float minValue, float maxValue, int minSize)
    {
        (_minValue, _maxValue, _minSize) = (minValue, maxValue, minSize);
        SetRanges(value);
    }

    public override void SetValue(List<FloatClampToggleableProperty> givenValue)
    {
        // Null throws here, before the old list is replaced. The given list is then kept itself,
        // not copied.
        SetRanges(givenValue);
        value = givenValue;
    }

    private void SetRanges(List<FloatClampToggleableProperty> elements)
    {
        foreach (FloatClampToggleableProperty element in elements)
            element.SetRange(_minValue, _maxValue);
    }
}
