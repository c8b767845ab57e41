/*
 * Mirrors each pair in two dictionaries, one per direction, and changes both together in Add,
 * Remove and Clear, so that the pairs stay one to one.
 */
namespace Vantrel.Core;

/// <summary>A dictionary with look-up in both directions.</summary>
public sealed class BiDirectionalDictionary<T, U> where T : notnull where U : notnull
{
    private readonly Dictionary<T, U> _firstToSecond = [];
    private readonly Dictionary<U, T> _secondToFirst = [];

    public int Count => _firstToSecond.Count;

    public void Add(T first, U second)
    {
        // Both sides are checked before either map is written, so a rejected pair changes nothing.
        // After (1, "a"), both (1, "b") and (2, "a") throw.
        if (_firstToSecond.ContainsKey(first) || _secondToFirst.ContainsKey(second))
            throw new ArgumentException("Duplicate first or second");

        _firstToSecond.Add(first, second);
        _secondToFirst.Add(second, first);
    }

    public bool TryGetByFirst(T first, [System.Diagnostics.CodeAnalysis.MaybeNullWhen(false)] out U second) => _firstToSecond.TryGetValue(first, out second);
    public bool TryGetBySecond(U second, [System.Diagnostics.CodeAnalysis.MaybeNullWhen(false)] out T first) => _secondToFirst.TryGetValue(second, out first);
    /// <summary>
    /// Throws KeyNotFoundException for an unknown key, unlike TryGetByFirst.
    /// </summary>
    public U GetByFirst(T first) => _firstToSecond[first];
    public T GetBySecond(U second) => _secondToFirst[second];
    public bool ContainsByFirst(T first) => _firstToSecond.ContainsKey(first);
    public bool ContainsBySecond(U second) => _secondToFirst.ContainsKey(second);

    public void Remove(T first)
    {
        // The value removed here is the key of the mirrored entry. An unknown key leaves both maps
        // alone.
        if (_firstToSecond.Remove(first, out U? second))
            _secondToFirst.Remove(second);
    }

    /// <summary>
    /// A live view, not a copy: adding pairs while enumerating it throws.
    /// </summary>
    public IReadOnlyCollection<T> GetAllKeys() => _secondToFirst.Values;
    public IReadOnlyCollection<U> GetAllValues() => _firstToSecond.Values;

    public void Clear()
    {
        _firstToSecond.Clear();
        _secondToFirst.Clear();
    }
}
