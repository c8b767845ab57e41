/*
 * Brackets groups of commands with a CPU timestamp and a pair of GPU timestamp queries, and turns
 * them into milliseconds per group. Open and Close must be paired within one frame and may nest;
 * NextFrame ends the frame. Frames go round a ring of lists, and a list is read only when the ring
 * comes back to it. Query objects circulate between the lists and a free stack.
 */
using System.Diagnostics;
using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>
/// Measures named groups of commands on the CPU and, by timer queries, on the GPU. The results arrive some frames later; reading them
/// earlier would stall.
/// </summary>
internal sealed class GlTimerQueries(GL gl) : IDisposable
{
    private const int Delay = 4;

    private readonly List<TimedScope>[] _frames = [[], [], [], []];
    /// <summary>
    /// Indices into the current frame's list, innermost group on top: after opening A and then B,
    /// it holds 0 and 1, and the first Close ends B.
    /// </summary>
    private readonly Stack<int> _open = new();
    private readonly Stack<uint> _free = new();
    private int _frame;

    /// <summary>Times of a recent frame, in the order in which its groups began.</summary>
    public List<PassTime> Times { get; } = [];

    public void Open(string name)
    {
        List<TimedScope> frame = _frames[_frame];
        _open.Push(frame.Count);
        frame.Add(new TimedScope { Name = name, Start = Stopwatch.GetTimestamp(), StartQuery = Ask() });
    }

    public void Close()
    {
        if (!_open.TryPop(out int number))
            return;

        TimedScope stretch = _frames[_frame][number];
        stretch.Processor = Stopwatch.GetElapsedTime(stretch.Start).TotalMilliseconds;
        stretch.EndQuery = Ask();
    }

    public void NextFrame()
    {
        // What is recorded in slot 0 is read by the fourth call after it, just before the slot is
        // filled again.
        _frame = (_frame + 1) % Delay;
        List<TimedScope> frame = _frames[_frame];
        // Times keeps its earlier content when the slot holds no groups.
        if (frame.Count == 0)
            return;

        Times.Clear();
        // GPU timestamps are in nanoseconds, so a difference of 2,500,000 becomes 2.5 ms.
        foreach (TimedScope stretch in frame)
            Times.Add(new PassTime(stretch.Name, stretch.Processor, (Answer(stretch.EndQuery) - Answer(stretch.StartQuery)) / 1e6));
        frame.Clear();
    }

    public void Dispose()
    {
        foreach (TimedScope stretch in _frames.SelectMany(static frame => frame))
        {
            gl.DeleteQuery(stretch.StartQuery);
            gl.DeleteQuery(stretch.EndQuery);
        }

        foreach (uint query in _free)
            gl.DeleteQuery(query);
    }

    private uint Ask()
    {
        if (!_free.TryPop(out uint query))
            query = gl.GenQuery();
        gl.QueryCounter(query, QueryCounterTarget.Timestamp);
        return query;
    }

    private long Answer(uint query)
    {
        gl.GetQueryObject(query, QueryObjectParameterName.Result, out long nanoseconds);
        // The query can be reused now that its result is read, so each one may be answered only
        // once per use.
        _free.Push(query);
        return nanoseconds;
    }

    private sealed class TimedScope
    {
        public required string Name;
        public long Start;
        public double Processor;
        public uint StartQuery;
        public uint EndQuery;
    }
}
