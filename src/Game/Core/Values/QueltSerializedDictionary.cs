namespace Vantrel.Core;

/// <summary>
/// A dictionary that is stored as two lists of equal length, <c>keyData</c> and <c>valueData</c>. Fields of this type need [Stored]. (Name
/// and format are those of the players' saved profiles.)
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

    /// <summary>If a key occurs twice, the later value counts. Keys or values without a partner are dropped.</summary>
    void IStoredCallbacks.AfterReading()
    {
        Clear();
        for (int i = 0; i < keyData.Count && i < valueData.Count; i++)
            this[keyData[i]] = valueData[i];
    }
}

public sealed class IntIntDictionary : QueltSerializedDictionary<int, int>;
