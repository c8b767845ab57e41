namespace Vantrel.Core;

/// <summary>
/// A dictionary that files hold as two lists of equal length, <c>keyData</c> and <c>valueData</c>. Fields of this kind need [Stored].
/// (Name and form are those of the players' saved profiles.)
/// </summary>
public abstract class QueltSerializedDictionary<K, V> : Dictionary<K, V>, IStoredCallbacks where K : notnull
{
    public List<K> keyData = [];
    public List<V> valueData = [];

    void IStoredCallbacks.BeforeStoring()
    {
        keyData = [.. Keys];
        valueData = [.. Values];
    }

    /// <summary>Of a key that stands twice the later value holds; what has no partner is left out.</summary>
    void IStoredCallbacks.AfterReading()
    {
        Clear();
        for (int i = 0; i < keyData.Count && i < valueData.Count; i++)
            this[keyData[i]] = valueData[i];
    }
}

public sealed class IntIntDictionary : QueltSerializedDictionary<int, int>;
