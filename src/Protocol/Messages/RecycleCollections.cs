namespace GServerSharedLibs.Message.Recycle;

/// <summary>A message that is not pooled.</summary>
public interface INonRecyclableMessage;

/// <summary>A repeated field of pooled records, which always return to their pools with the record around them.</summary>
public sealed class NestRecycleList<T> : List<T>, IRecyclableMessage where T : IRecyclableMessage
{
    public void OnRecycled(bool isNested)
    {
        foreach (T item in this)
            RecycleMessageManager.Return(item, isNested: true);
        Clear();
    }
}
