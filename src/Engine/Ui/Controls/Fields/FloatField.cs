using System.Globalization;

namespace Vantrel.Engine;

/// <summary>A field for a number with a fraction. Both "0.5" and "0,5" are understood.</summary>
public sealed class FloatField : NumberField<float>
{
    /// <summary>The last form is for what rounds to nothing, which would be "-0" from below.</summary>
    protected override string Format(float value) => value.ToString("0.####;-0.####;0", CultureInfo.InvariantCulture);

    protected override bool TryRead(string text, out float value) =>
        float.TryParse(text.Replace(',', '.'), NumberStyles.Float, CultureInfo.InvariantCulture, out value) && float.IsFinite(value);
}
