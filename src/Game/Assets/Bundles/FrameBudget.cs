namespace Vantrel.Core.AssetSystem;

/// <summary>
/// Spreads loading work that must run on the scene's thread over several frames. Whoever has many pieces to do asks before
/// each: a piece begins only if it will probably fit into this frame's share.
/// </summary>
public static class FrameBudget
{
    private const double FrameEwmaAlpha = 0.1, CostEwmaAlpha = 0.3;

    /// <summary>Longer frames and pauses are hitches that say nothing about the usual.</summary>
    private const double OutlierMs = 500;

    /// <summary>How much of a frame loading may take, from 0 to 1.</summary>
    public static double FrameSharePercent { get; set; } = 0.25;
    public static double FloorMs { get; set; } = 2;
    public static double CapMs { get; set; } = 8;

    /// <summary>However long the frames are, somebody passes at least this often.</summary>
    public static double MinPassIntervalMs { get; set; } = 50;

    /// <summary>Off while a loading screen is up: then nobody has to wait.</summary>
    public static bool Enabled { get; set; } = true;

    /// <summary>Ends when the caller may do its next piece of work, often at once. Those who have to wait are served in their order.</summary>
    public static Task ThrottleAsync(CancellationToken token = default) => SceneHost.Current.Service<WaitQueue>().WaitForTurnAsync(token);

    /// <summary>Those who wait. Whoever comes back for another piece goes to its end, so that a long job cannot starve the others.</summary>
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
            // Real time is nobody's business in a game that must go the same way twice.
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

                    // Each does its piece of work within this call.
                    while (!IsEmpty && !(Enabled && IsExhausted()))
                        _waiting.Dequeue().SetResult();
                }
            }
            finally
            {
                // Some are left only when the game ends.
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

        /// <summary>What lies between one caller's leaving and the next one's coming is taken for the work of the first.</summary>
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
