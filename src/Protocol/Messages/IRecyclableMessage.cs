namespace GServerSharedLibs.Message.Recycle;

/// <summary>A message that <see cref="RecycleMessageManager"/> may hand out again.</summary>
public interface IRecyclableMessage
{
    /// <param name="isNested">The records inside it are put back too; otherwise they still belong to the sender and stay.</param>
    void OnRecycled(bool isNested);
}
