using System.Globalization;

namespace Vantrel.Engine;

/// <summary>A field for a number with a fraction. Both "0.5" and "0,5" are understood.</summary>
public sealed class FloatField : NumberField<float>
{
    /// <summary>The last format is for values that round to 0, which would be "-0" for negative ones.</summary>
    protected override string Format(float value) => value.ToString("0.####;-0.####;0", CultureInfo.InvariantCulture);

    protected override bool TryRead(string text, out float value) =>
        float.TryParse(text.Replace(',', '.'), NumberStyles.Float, CultureInfo.InvariantCulture, out value) && float.IsFinite(value);
}
