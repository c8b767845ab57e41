using System.Globalization;

namespace Vantrel.Core;

/// <summary>Cache of numbers as strings, since the HUD needs them every frame.</summary>
public sealed class StringManager : IManager<StringManager>
{
    private readonly Dictionary<int, string> _intMap = [];

    public string GetString(int number)
    {
        if (!_intMap.TryGetValue(number, out string? text))
            _intMap.Add(number, text = number.ToString(CultureInfo.InvariantCulture));
        return text;
    }
}
