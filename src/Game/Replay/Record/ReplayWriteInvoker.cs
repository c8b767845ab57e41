using GServerSharedLibs.Message.Recycle;
using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>Writes a record of whatever type. One for each type, made once: a queue of records needs no closures.</summary>
public delegate void ReplayWriteAction(ReplayFileWriter writer, uint timeMs, ReplayMsgType type, object record);

public static class ReplayWriteInvoker<T> where T : WireRecord
{
    public static readonly ReplayWriteAction Action = static (writer, timeMs, type, record) => writer.WriteMessage(timeMs, type, (T)record);
}

/// <summary>For records from the pools of messages: they go back there, written or not.</summary>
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
