namespace GServerSharedLibs.Message.Recycle;

/// <summary>A message that is made new each time.</summary>
public interface INonRecyclableMessage;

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
