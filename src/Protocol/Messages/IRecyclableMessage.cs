namespace GServerSharedLibs.Message.Recycle;

/// <summary>A message that <see cref="RecycleMessageManager"/> can pool.</summary>
public interface IRecyclableMessage
{
    /// <param name="isNested">True to recycle the records inside it, too; otherwise they still belong to the sender.</param>
    void OnRecycled(bool isNested);
}
