namespace GServerSharedLibs.Message.Recycle;

/// <summary>A message that is not pooled.</summary>
public interface INonRecyclableMessage;

/// <summary>
/// A repeated field of pooled records. They return to their pools with a received record; those of a sent one still belong to the sender.
/// </summary>
public sealed class NestRecycleList<T> : List<T>, IRecyclableMessage where T : IRecyclableMessage
{
    public void OnRecycled(bool isNested)
    {
        foreach (T item in this)
            RecycleMessageManager.Return(item, isNested: true);
        Clear();
    }
}
