/*
 * Converts whole numbers to and from text in the invariant culture, so NumberField's comparison of
 * texts doesn't depend on the system's language.
 */
using System.Globalization;

namespace Vantrel.Engine;

/// <summary>A field for a whole number.</summary>
public sealed class IntegerField : NumberField<int>
{
    protected override string Format(int value) => value.ToString(CultureInfo.InvariantCulture);

    protected override bool TryRead(string text, out int value) =>
        int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out value);
}
