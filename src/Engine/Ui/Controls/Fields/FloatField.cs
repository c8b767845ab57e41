using System.Globalization;

namespace Vantrel.Engine;

/// <summary>A field for a number with a fraction. Both "0.5" and "0,5" are understood.</summary>
public sealed class FloatField : NumberField<float>
{
    /// <summary>Nobody has heard of "-0".</summary>
    protected override string Format(float value) => value.ToString("0.####", CultureInfo.InvariantCulture) is var text && text == "-0" ? "0" : text;

    protected override bool TryRead(string text, out float value) =>
        float.TryParse(text.Replace(',', '.'), NumberStyles.Float, CultureInfo.InvariantCulture, out value) && float.IsFinite(value);
}
