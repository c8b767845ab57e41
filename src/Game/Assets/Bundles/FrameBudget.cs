namespace Vantrel.Core.AssetSystem;

/// <summary>
/// Time slicing with a frame budget, for loading work on the scene's thread. Callers wait for <see cref="ThrottleAsync"/> before each piece
/// of work, which is put off for a while if it would probably exceed this frame's budget.
/// </summary>
public static class FrameBudget
{
    private const double FrameEwmaAlpha = 0.1, CostEwmaAlpha = 0.3;

    /// <summary>Frames and pauses that are longer than this are outliers, and are left out of the means.</summary>
    private const double OutlierMs = 500;

    /// <summary>Fraction of a frame that loading may use, from 0 to 1.</summary>
    public static double FrameSharePercent { get; set; } = 0.25;
    public static double FloorMs { get; set; } = 2;
    public static double CapMs { get; set; } = 8;

    /// <summary>After this time, one more waiting caller may continue even if the frame's budget is used up.</summary>
    public static double MinPassIntervalMs { get; set; } = 50;

    /// <summary>Whether the budget limits loading. False while loading matters more than the frame rate.</summary>
    public static bool Enabled { get; set; } = true;

    /// <summary>Completes when the caller may do its next piece of work, often at once. Waiting callers are served in order.</summary>
    public static Task ThrottleAsync(CancellationToken token = default) => SceneHost.Current.Service<WaitQueue>().WaitForTurnAsync(token);

    /// <summary>FIFO queue of callers. Each waits again for its next piece of work, so a long job starves nobody.</summary>
    private sealed class WaitQueue : SceneService
    {
        private readonly Queue<TaskCompletionSource> _waiting = [];
        private double _smoothedFrameMs = 1000.0 / 60;
        private double _smoothedCostMs;
        private double _lastExitTime = -1;
        private bool _isServing;

        private bool IsEmpty => _waiting.Count == 0;

        public async Task WaitForTurnAsync(CancellationToken token)
        {
            // A stepped game is deterministic, so real time must not affect it.
            if (Enabled && !Host.IsStepped)
            {
                UpdateCostEstimate();
                UpdateFrameEstimate();
                if (!IsEmpty || IsExhausted())
                    await JoinAsync().WaitAsync(token);
            }

            _lastExitTime = Host.RealNow;
        }

        private Task JoinAsync()
        {
            var waiter = new TaskCompletionSource();
            _waiting.Enqueue(waiter);
            if (!_isServing)
                ServeAsync().Forget("Sharing out the frames");
            return waiter.Task;
        }

        private async Task ServeAsync()
        {
            _isServing = true;
            try
            {
                while (!IsEmpty)
                {
                    await Frame.Next();
                    UpdateFrameEstimate();

                    // SetResult continues the caller at once: its piece of work is done when the call returns.
                    while (!IsEmpty && !(Enabled && IsExhausted()))
                        _waiting.Dequeue().SetResult();
                }
            }
            finally
            {
                // Cancel the callers that still wait. There are some only if the game has ended.
                while (_waiting.TryDequeue(out TaskCompletionSource? waiter))
                    waiter.SetCanceled();
                _isServing = false;
            }
        }

        private bool IsExhausted()
        {
            double now = Host.RealNow;
            if (_lastExitTime > 0 && (now - _lastExitTime) * 1000 >= MinPassIntervalMs)
                return false;

            double budget = Math.Max(FloorMs, Math.Min(CapMs, _smoothedFrameMs * FrameSharePercent));
            return (now - Host.RealFrameStart) * 1000 + _smoothedCostMs >= budget;
        }

        /// <summary>Estimates the cost of a piece of work: the time from the moment a caller may start it until the next caller arrives.</summary>
        private void UpdateCostEstimate()
        {
            double gap = (Host.RealNow - _lastExitTime) * 1000;
            if (_lastExitTime > 0 && gap is >= 0.1 and <= OutlierMs)
                _smoothedCostMs += CostEwmaAlpha * (gap - _smoothedCostMs);
        }

        private void UpdateFrameEstimate()
        {
            double frame = Host.RealDelta * 1000;
            if (frame is >= 1 and <= OutlierMs)
                _smoothedFrameMs += FrameEwmaAlpha * (frame - _smoothedFrameMs);
        }
    }
}
