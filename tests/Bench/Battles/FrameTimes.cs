using System.Diagnostics;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Bench.Battles;

/// <summary>Runs the frames of a game and measures the CPU time of each, the physics steps apart from the rest.</summary>
internal sealed class FrameTimes
{
    private const float FrameSeconds = 1f / 60;

    private readonly SceneHost _host;
    private readonly StepEnd _stepEnd;

    public FrameTimes(HeadlessGame game)
    {
        _host = game.Host;
        _stepEnd = _host.AddService(new StepEnd(_host.Service<StepBegin>(), Steps));
    }

    // In milliseconds. The capacity suffices for a long battle: a growing list would count as an allocation of the frames.
    public List<double> Steps { get; } = new(1 << 16);
    public List<double> Frames { get; } = new(1 << 16);
    public List<double> Collections { get; } = new(1 << 10);

    /// <summary>Game time divided by real time in the last run.</summary>
    public double Speed { get; private set; }

    /// <summary>Milliseconds of CPU time for each second of the last run.</summary>
    public double Work => (Steps.Sum() + Frames.Sum()) / Frames.Count / FrameSeconds;

    public void Run(double seconds)
    {
        Steps.Clear();
        Frames.Clear();
        Collections.Clear();
        var clock = Stopwatch.StartNew();
        double start = ThreadCpuClock.Milliseconds;
        for (int frames = (int)(seconds / FrameSeconds); frames > 0; frames--)
        {
            _stepEnd.Spent = 0;
            TimeSpan paused = GC.GetTotalPauseDuration();
            _host.StepFrame(FrameSeconds);
            double end = ThreadCpuClock.Milliseconds;
            Frames.Add(end - start - _stepEnd.Spent);
            start = end;
            if (GC.GetTotalPauseDuration() - paused is { Ticks: > 0 } pause)
                Collections.Add(pause.TotalMilliseconds);
        }

        Speed = seconds / clock.Elapsed.TotalSeconds;
    }

    private sealed class StepBegin : SceneService
    {
        public override int Order => int.MinValue;
        public double At { get; private set; }

        protected override void OnStepBegin(float step) => At = ThreadCpuClock.Milliseconds;
    }

    private sealed class StepEnd(StepBegin begin, List<double> steps) : SceneService
    {
        public override int Order => int.MaxValue;
        public double Spent { get; set; }

        protected override void OnStep(float step)
        {
            steps.Add(ThreadCpuClock.Milliseconds - begin.At);
            Spent += steps[^1];
        }
    }
}
