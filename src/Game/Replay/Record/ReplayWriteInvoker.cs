using GServerSharedLibs.Message.Recycle;
using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>Writes a record of any type. Frequent types have one static delegate each, so that their records need no closures.</summary>
public delegate void ReplayWriteAction(ReplayFileWriter writer, uint timeMs, ReplayMsgType type, object record);

public static class ReplayWriteInvoker<T> where T : WireRecord
{
    public static readonly ReplayWriteAction Action = static (writer, timeMs, type, record) => writer.WriteMessage(timeMs, type, (T)record);
}

/// <summary>For pooled records: returns them to their pool, written or not.</summary>
public static class ReplayPooledWriteInvoker<T> where T : WireRecord, IRecyclableMessage
{
    public static readonly ReplayWriteAction Action = static (writer, timeMs, type, record) =>
    {
        try
        {
            writer.WriteMessage(timeMs, type, (T)record);
        }
        finally
        {
            Release!(record);
        }
    };

    public static readonly Action<object> Release = static record => RecycleMessageManager.Return((T)record, isNested: true);
}
