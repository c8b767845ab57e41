namespace GServerSharedLibs.Message.Recycle;

/// <summary>A message that is made new each time.</summary>
public interface INonRecyclableMessage;

/// <summary>A repeated field of numbers or texts.</summary>
public sealed class RecycleList<T> : List<T>, IRecyclableMessage
{
    public void OnRecycled(bool isNested) => Clear();
}

/// <summary>A repeated field of pooled records, which always go with it.</summary>
public sealed class NestRecycleList<T> : List<T>, IRecyclableMessage where T : IRecyclableMessage
{
    public void OnRecycled(bool isNested)
    {
        foreach (T item in this)
            RecycleMessageManager.Return(item, isNested: true);
        Clear();
    }
}

/// <summary>A repeated field of records that are made new each time.</summary>
public sealed class NonRecycleList<T> : List<T>, INonRecyclableMessage;

public sealed class RecycleDictionary<TKey, TValue> : Dictionary<TKey, TValue>, IRecyclableMessage where TKey : notnull
{
    public void OnRecycled(bool isNested) => Clear();
}
