using System.Collections.Concurrent;
using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>One recording: its file, and the records on their way there. A thread of its own writes them.</summary>
internal sealed class RecordSession
{
    /// <summary>More than minutes of a large battle: the disk has stopped taking anything.</summary>
    private const int MaxPendingEntries = 32768;

    /// <summary>With nothing to write, the thread looks again after so many milliseconds.</summary>
    private const int IdleMs = 4;

    private readonly ConcurrentQueue<Entry> _queue = new();
    private readonly ManualResetEventSlim _ended = new();
    private readonly ReplayFileWriter _writer;
    private readonly ReplayHeader _header;
    private readonly Thread _thread;
    private int _pendingCount;
    private Exception? _failure;
    private bool _isKept;

    /// <param name="file">Belongs to the recording from now on.</param>
    /// <param name="path">Where it goes once it is whole.</param>
    public RecordSession(FileStream file, string path, ReplayHeader header)
    {
        (FilePath, FinishedPath) = (file.Name, path);
        _writer = new ReplayFileWriter(file, compressChunks: true);
        _header = header;
        _thread = new Thread(WorkerLoop) { Name = "ReplayRecorder", IsBackground = true };
        _thread.Start();
    }

    /// <summary>Where it lies until then.</summary>
    public string FilePath { get; }
    public string FinishedPath { get; }
    public string Title => _header.Title;

    /// <summary>The first thing that went wrong. Nothing is written after it.</summary>
    public Exception? Failure => Volatile.Read(ref _failure);

    /// <summary>Records that wait to be written.</summary>
    public int PendingCount => Volatile.Read(ref _pendingCount);

    public void Enqueue(Entry entry)
    {
        if (_ended.IsSet || Failure is not null)
        {
            entry.Release();
            return;
        }

        if (Interlocked.Increment(ref _pendingCount) <= MaxPendingEntries)
        {
            _queue.Enqueue(entry);
            return;
        }

        Interlocked.Decrement(ref _pendingCount);
        entry.Release();
        Fail(new InvalidOperationException($"Replay writer queue exceeded {MaxPendingEntries} entries"));
    }

    /// <summary>Nothing more comes. False if the file is not finished in that time; the thread goes on with it alone.</summary>
    /// <param name="isKept">Otherwise it does not get its place.</param>
    public bool End(int patienceMs, bool isKept = true)
    {
        _isKept = isKept;
        _ended.Set();
        return _thread.Join(patienceMs);
    }

    private void WorkerLoop()
    {
        try
        {
            _writer.WriteHeader(_header);
            while (!_ended.IsSet)
            {
                if (!TryWriteNext())
                    _ended.Wait(IdleMs);
            }

            // After a failure the file goes anyway, and a slow disk could take minutes for what is left.
            while (Failure is null && TryWriteNext()) { }
        }
        catch (Exception e)
        {
            Fail(e);
        }

        while (TryDequeue(out Entry entry))
            entry.Release();
        try
        {
            // A game that begins to record deletes unfinished files that nobody holds.
            using var hold = new FileStream(FilePath, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete, bufferSize: 0);
            _writer.Dispose();
            if (Failure is null && _isKept)
                RetryingFile.Move(FilePath, FinishedPath);
        }
        catch (Exception e)
        {
            Fail(e);
        }
    }

    private bool TryWriteNext()
    {
        if (!TryDequeue(out Entry entry))
            return false;

        entry.WriteTo(_writer);
        return true;
    }

    private bool TryDequeue(out Entry entry)
    {
        if (!_queue.TryDequeue(out entry))
            return false;

        Interlocked.Decrement(ref _pendingCount);
        return true;
    }

    private void Fail(Exception failure) => Interlocked.CompareExchange(ref _failure, failure, null);

    /// <param name="Free">Takes the record back into its pool; null if it has none.</param>
    internal readonly record struct Entry(uint TimeMs, ReplayMsgType MsgType, object Message, ReplayWriteAction Write, Action<object>? Free)
    {
        public void WriteTo(ReplayFileWriter writer) => Write(writer, TimeMs, MsgType, Message);
        public void Release() => Free?.Invoke(Message);
    }
}
