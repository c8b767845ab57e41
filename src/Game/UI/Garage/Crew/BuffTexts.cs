using System.Globalization;

namespace Vantrel.Core;

/// <summary>Formats buffs for the crew and equipment screens.</summary>
internal static class BuffTexts
{
    private const float Noticeable = 0.0001f;

    /// <summary>Resolves references to buffs, and skips those that cannot be read.</summary>
    public static IEnumerable<SerializableBuffCaster> Resolve(IEnumerable<SerializableBuffCasterRef> references)
    {
        foreach (SerializableBuffCasterRef reference in references)
        {
            if (reference.TryGetStatic(out SerializableBuffCaster? buff))
                yield return buff;
        }
    }

    /// <summary>Formats the amount of a buff, as in "+10%"; empty for a buff that has no amount.</summary>
    public static string Percent(SerializableBuffCaster buff) =>
        MathF.Abs(buff.buffValue) <= Noticeable ? "" : (buff.buffValue * 100).ToString("+0.#;-0.#", CultureInfo.InvariantCulture) + "%";
}
