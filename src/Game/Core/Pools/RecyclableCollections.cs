namespace Vantrel.Core;

/// <summary>A list for use within one operation, taken from and handed back to <see cref="RecycleClassManager"/>.</summary>
public sealed class RecyclableList<T> : List<T>, IRecyable
{
    public void OnRecycled() => Clear();
}

/// <inheritdoc cref="RecyclableList{T}"/>
public sealed class RecyclableDictionary<K, V> : Dictionary<K, V>, IRecyable where K : notnull
{
    public void OnRecycled() => Clear();
}

/// <inheritdoc cref="RecyclableList{T}"/>
public sealed class RecyclableHashSet<T> : HashSet<T>, IRecyable
{
    public void OnRecycled() => Clear();
}
