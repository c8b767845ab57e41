namespace Vantrel.Core;

/// <summary>
/// A dictionary that files hold as two lists of equal length, <c>keyData</c> and <c>valueData</c>.
/// (Name and form are those of the players' saved profiles.)
/// </summary>
public abstract class QueltSerializedDictionary<K, V> : Dictionary<K, V> where K : notnull
{
    public List<K> keyData = [];
    public List<V> valueData = [];

    /// <summary>Fills the two lists, before the record is written.</summary>
    public void OnBeforeSerialize()
    {
        keyData = [.. Keys];
        valueData = [.. Values];
    }

    /// <summary>Fills the dictionary from the two lists. Of a key that stands twice the later value holds; what has no partner is left out.</summary>
    public void OnAfterDeserialize()
    {
        Clear();
        for (int i = 0; i < keyData.Count && i < valueData.Count; i++)
            this[keyData[i]] = valueData[i];
    }
}

public sealed class IntIntDictionary : QueltSerializedDictionary<int, int>;
