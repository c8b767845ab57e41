using Avalonia;
using Avalonia.Controls;
using Avalonia.Layout;

namespace Vantrel.Core;

/// <summary>One log line of a shot.</summary>
public readonly record struct CheatBulletLog(long BulletUid, string Stage, string Log);

/// <summary>Window that logs the effects of each shot while open, newest line first.</summary>
public sealed class PlayFieldBulletLogComponent : UIChildComponent<PlayFieldPanelCtrl, PlayFieldPanel_ViewBinding>, IUpdatable
{
    public const int MaxLogCount = 200;

    /// <summary>In real seconds, as shots are also fired while paused. Batches the lines of a burst into one update.</summary>
    private const float RefreshInterval = 0.25f;

    private readonly List<CheatBulletLog> _logs = [];

    /// <summary>Running number of each shot.</summary>
    private readonly Dictionary<long, int> _numbers = [];
    private UIDragHelper _drag = null!;
    private bool _isDirty;
    private float _sinceRefresh;

    public override void OnActivate()
    {
        view.BulletLogToggle.IsVisible = !GameDataManager.isSupervisedVersion;
        view.BulletLogToggle.Changed += SetWindowVisible;
        view.BulletLogCloseButton.Click += (_, _) => SetWindowVisible(false);
        view.BulletLogClearButton.Click += (_, _) => Clear();
        view.BulletLogList.MakeRow = RootUI.GetTemplate("tpl-bullet-log-item")!.Clone;
        view.BulletLogList.BindRow = BindRow;

        Control window = view.BulletLogWindow;
        _drag = new UIDragHelper(window, window, (Control)window.Parent!, UIDragHelper.DragAxis.Both)
        {
            OnDragged = (left, top) => (window.HorizontalAlignment, window.Margin) = (HorizontalAlignment.Left, new Thickness(left, top, 0, 0))
        };
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_drag.Register, _drag.Unregister);
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        if (view.BulletLogWindow.IsVisible)
            BulletManager.UnregisterBulletLogHandler();
    }

    public void Update(float dt)
    {
        _sinceRefresh += GameTime.RealDelta;
        if (!_isDirty || _sinceRefresh < RefreshInterval)
            return;

        (_isDirty, _sinceRefresh) = (false, 0);
        view.BulletLogList.ItemsSource = Enumerable.Reverse(_logs).ToArray();
    }

    /// <summary>Shows or hides the window. Registers its handler only while it is visible, as shots write log lines only for a handler.</summary>
    private void SetWindowVisible(bool isVisible)
    {
        view.BulletLogWindow.IsVisible = isVisible;
        view.BulletLogToggle.SetQuietly(isVisible);
        BulletManager.RegisterBulletLogHandler(isVisible ? OnLine : null, null);
    }

    private void OnLine(long bulletUid, string stage, string log)
    {
        if (_logs.Count >= MaxLogCount)
            _logs.RemoveAt(0);
        _logs.Add(new CheatBulletLog(bulletUid, stage, log));
        _numbers.TryAdd(bulletUid, _numbers.Count + 1);
        _isDirty = true;
    }

    private void Clear()
    {
        _logs.Clear();
        _numbers.Clear();
        _isDirty = true;
    }

    private void BindRow(Control row, int index)
    {
        var line = (CheatBulletLog)view.BulletLogList.Items[index]!;

        // Show no number if it is unknown: the list may still contain lines of a log that was just cleared.
        row.Part<TextBlock>("log-uid").Text = _numbers.TryGetValue(line.BulletUid, out int number) ? $"{number}" : "";
        row.Part<TextBlock>("log-stage").Text = line.Stage;
        row.Part<TextBlock>("log-content").Text = line.Log;
    }
}
