using System.Diagnostics;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Bench.Battles;

/// <summary>Runs the frames of a game and writes down what they take, the physics steps apart from the rest.</summary>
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

    // In milliseconds. There is room for a long battle: a list that grows would be counted among what the frames allocate.
    public List<double> Steps { get; } = new(1 << 16);
    public List<double> Frames { get; } = new(1 << 16);
    public List<double> Collections { get; } = new(1 << 10);

    public void Run(double seconds)
    {
        Steps.Clear();
        Frames.Clear();
        Collections.Clear();
        for (int frames = (int)(seconds / FrameSeconds); frames > 0; frames--)
        {
            _stepEnd.Spent = 0;
            TimeSpan paused = GC.GetTotalPauseDuration();
            long start = Stopwatch.GetTimestamp();
            _host.StepFrame(FrameSeconds);
            Frames.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds - _stepEnd.Spent);
            if (GC.GetTotalPauseDuration() - paused is { Ticks: > 0 } pause)
                Collections.Add(pause.TotalMilliseconds);
        }
    }

    private sealed class StepBegin : SceneService
    {
        public override int Order => int.MinValue;
        public long At { get; private set; }

        protected override void OnStepBegin(float step) => At = Stopwatch.GetTimestamp();
    }

    private sealed class StepEnd(StepBegin begin, List<double> steps) : SceneService
    {
        public override int Order => int.MaxValue;
        public double Spent { get; set; }

        protected override void OnStep(float step)
        {
            steps.Add(Stopwatch.GetElapsedTime(begin.At).TotalMilliseconds);
            Spent += steps[^1];
        }
    }
}
