/*
 * Handles dragging on the playback timeline, where positions count as seconds. A press captures
 * the pointer and seeks at once; moves change just the display; the release, or a lost capture,
 * ends the drag through CommitScrub, which seeks again if the position differs. RefreshTimeline
 * draws both playback and drag positions, and skips values already shown unless forced.
 */
using Avalonia.Controls;
using Avalonia.Input;

namespace Vantrel.Core;

// Timeline for seeking.
public sealed partial class ReplayPlaybackControlXmlComponent
{
    private const int NoSeek = -1;

    private bool _isScrubbing;

    /// <summary>Position of the drag, in seconds.</summary>
    private float _scrubTick;

    /// <summary>Last position that the current drag has sought.</summary>
    private int _gestureSeekTick = NoSeek;

    // Values currently shown, to update the timeline only when they change.
    private int _displayedSecond = -1, _displayedTotalSecond = -1, _displayedProgressPermille = -1;

    /// <summary>
    /// Hours appear from 3600 on: 3599 gives 59:59, and 3725 gives 01:02:05.
    /// </summary>
    public static string FormatTime(int totalSeconds) => totalSeconds < 3600
        ? $"{totalSeconds / 60:00}:{totalSeconds % 60:00}"
        : $"{totalSeconds / 3600:00}:{totalSeconds % 3600 / 60:00}:{totalSeconds % 60:00}";

    private void HookTimeline()
    {
        view.TimelineTrack.PointerPressed += OnTrackPressed;
        view.TimelineTrack.PointerMoved += (_, e) =>
        {
            if (_isScrubbing)
                Scrub(e);
        };
        view.TimelineTrack.PointerReleased += OnTrackReleased;
        view.TimelineTrack.PointerCaptureLost += (_, _) => CommitScrub();
    }

    private void RefreshTimeline(float currentTick, bool force)
    {
        float total = _replayControl?.GetTotalTick() ?? 0;
        // The total is kept at 0 or more, because Math.Clamp throws if its upper limit is below
        // the lower one.
        int totalSecond = Math.Max((int)total, 0), second = Math.Clamp((int)currentTick, 0, totalSecond);
        if (force || second != _displayedSecond)
            view.CurrentTimeLabel.Text = view.ScrubTimeLabel.Text = FormatTime(_displayedSecond = second);
        if (force || totalSecond != _displayedTotalSecond)
            view.TotalTimeLabel.Text = FormatTime(_displayedTotalSecond = totalSecond);

        // Progress in thousandths, so that tiny changes do not move the controls: 45 of 180 gives
        // 250, a fraction of 0.25. A total of 0 would otherwise be a divisor.
        int permille = total <= 0 ? 0 : IntMath.Round(Math.Clamp(currentTick / total, 0, 1) * 1000);
        if (!force && permille == _displayedProgressPermille)
            return;

        _displayedProgressPermille = permille;
        FractionPanel.SetW(view.TimelineFill, permille / 1000.0);
        FractionPanel.SetX(view.TimelineHandle, permille / 1000.0);
    }

    private void OnTrackPressed(object? sender, PointerPressedEventArgs e)
    {
        if (!e.GetCurrentPoint(view.TimelineTrack).Properties.IsLeftButtonPressed)
            return;

        _isScrubbing = true;
        // With the capture, moves and the release still arrive when the pointer leaves the track.
        e.Pointer.Capture(view.TimelineTrack);
        view.TimelineTrack.Classes.Set(ScrubbingTrackClass, true);
        Scrub(e);
        // Remembered so that a click without a drag does not seek the same position twice.
        _gestureSeekTick = IntMath.Round(_scrubTick);
        _replayControl?.AsyncJumpToTick(_gestureSeekTick);
    }

    private void OnTrackReleased(object? sender, PointerReleasedEventArgs e)
    {
        if (!_isScrubbing || e.InitialPressMouseButton != Avalonia.Input.MouseButton.Left)
            return;

        Scrub(e);
        // Commits before letting the capture go. Its loss calls CommitScrub again, which then
        // returns because _isScrubbing is already false.
        CommitScrub();
        e.Pointer.Capture(null);
    }

    private void Scrub(PointerEventArgs e)
    {
        double width = view.TimelineTrack.Bounds.Width;
        // Positions beyond either end count as that end; a track without width counts as the
        // start.
        double fraction = width <= 0 ? 0 : Math.Clamp(e.GetPosition(view.TimelineTrack).X / width, 0, 1);
        _scrubTick = (float)fraction * (_replayControl?.GetTotalTick() ?? 0);
        RefreshTimeline(_scrubTick, force: false);
    }

    /// <summary>Ends the drag and seeks its last position. Also called when the pointer's capture is lost.</summary>
    private void CommitScrub()
    {
        if (!_isScrubbing)
            return;

        _isScrubbing = false;
        view.TimelineTrack.Classes.Set(ScrubbingTrackClass, false);
        int target = IntMath.Round(_scrubTick);
        // Pressed at 30 and released at 30, nothing more is sought; released at 42, it seeks 42.
        if (target != _gestureSeekTick)
            _replayControl?.AsyncJumpToTick(target);
        _gestureSeekTick = NoSeek;
    }
}
