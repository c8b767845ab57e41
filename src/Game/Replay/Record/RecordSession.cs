using System.Collections.Concurrent;
using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>One recording: a producer–consumer queue of records, and the thread that writes them to the file.</summary>
internal sealed class RecordSession
{
    /// <summary>Maximum length of the queue. It holds many seconds of a large battle, so if it is full, the disk has stopped responding.</summary>
    private const int MaxPendingEntries = 32768;

    /// <summary>Polling interval of the thread when the queue is empty, in milliseconds.</summary>
    private const int IdleMs = 4;

    private readonly ConcurrentQueue<Entry> _queue = new();
    private readonly ManualResetEventSlim _ended = new();
    private readonly ReplayFileWriter _writer;
    private readonly ReplayHeader _header;
    private readonly Thread _thread;
    private int _pendingCount;
    private Exception? _failure;
    private bool _isKept;

    /// <param name="file">The recording takes ownership.</param>
    /// <param name="path">The file's path once it is complete.</param>
    public RecordSession(FileStream file, string path, ReplayHeader header)
    {
        (FilePath, FinishedPath) = (file.Name, path);
        _writer = new ReplayFileWriter(file, compressChunks: true);
        _header = header;
        _thread = new Thread(WorkerLoop) { Name = "ReplayRecorder", IsBackground = true };
        _thread.Start();
    }

    /// <summary>Temporary path, used until the recording is complete.</summary>
    public string FilePath { get; }
    public string FinishedPath { get; }
    public string Title => _header.Title;

    /// <summary>The first error; null if there is none. Nothing more is recorded after an error.</summary>
    public Exception? Failure => Volatile.Read(ref _failure);

    /// <summary>Number of records that wait to be written.</summary>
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

    /// <summary>Ends the recording. Returns false on a timeout; the thread then continues in the background.</summary>
    /// <param name="isKept">False to discard the file.</param>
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

            // After a failure the file is discarded anyway, and a slow disk could take minutes for the rest.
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
            // Keep the file open until it has its final name: the next recording deletes unfinished files that no process has open.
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

    /// <param name="Free">Returns the record to its pool; null if it has none.</param>
    internal readonly record struct Entry(uint TimeMs, ReplayMsgType MsgType, object Message, ReplayWriteAction Write, Action<object>? Free)
    {
        public void WriteTo(ReplayFileWriter writer) => Write(writer, TimeMs, MsgType, Message);
        public void Release() => Free?.Invoke(Message);
    }
}
