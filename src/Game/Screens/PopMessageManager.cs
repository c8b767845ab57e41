using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// Messages outside all screens: a notice, a question, and an overlay while the game is busy. There is one of
/// each, and a new one replaces the old one. For several questions at a time, use <see cref="GameDialog"/>.
/// </summary>
public class PopMessageManager : IManager<PopMessageManager>
{
    private const string Markup = "avares://Vantrel.Game/UI/Documents/popmessage_ui.axaml";

    /// <summary>Drawing order of the messages: above <see cref="GameDialog"/>, below the loading screen.</summary>
    private const int Order = 100;

    private readonly PropValue<bool> _popVisible = new(false);
    private PopMessage_ViewBinding? _view;
    private Action<bool>? _onAnswer;
    private int _noticeCount;

    /// <summary>The messages' elements. Created for the first message, since most sessions show none.</summary>
    internal PopMessage_ViewBinding View => _view ??= Build();

    public virtual void PushNotice(string message, float seconds)
    {
        View.NoticeText.Text = message;
        View.NoticeCanvas.IsVisible = true;
        HideNoticeLater(++_noticeCount, seconds).Forget("A notice");
    }

    /// <param name="onCompleted">Gets true for yes. It is not called if the player leaves by the back key.</param>
    public virtual void PushPopup(string message, Action<bool>? onCompleted, bool hasCancel)
    {
        _onAnswer = onCompleted;
        View.PopCancel.IsVisible = hasCancel;
        View.PopText.Text = message;
        _popVisible.Set(true);
    }

    /// <summary>Blocks clicks until <see cref="PopBlock"/>, which ends all blocks at once.</summary>
    public virtual void PushBlock(string message)
    {
        View.BlockText.Text = message;
        View.BlockCanvas.IsVisible = true;
    }

    public virtual void PopBlock() => _view?.BlockCanvas.IsVisible = false;

    private PopMessage_ViewBinding Build()
    {
        var view = new PopMessage_ViewBinding();
        view.BindView(Scene.Create("PopMessages", Transform).Add<UiCanvas>(static canvas =>
        {
            canvas.Markup = new UiMarkup(Markup);
            canvas.Band = UiBand.Top;
            canvas.Order = Order;
        }).Root);
        view.PopConfirm.Click += (_, _) => Answer(true);
        view.PopCancel.Click += (_, _) => Answer(false);
        view.PopCanvas.ClosesOnBack(() => _popVisible.Set(false));
        _popVisible.OnValueChanged += (_, isVisible) => view.PopCanvas.IsVisible = isVisible;
        return view;
    }

    private void Answer(bool isYes)
    {
        _popVisible.Set(false);
        _onAnswer?.Invoke(isYes);
    }

    private async Task HideNoticeLater(int notice, float seconds)
    {
        await Frame.DelayReal(seconds, Object.Token);
        if (notice == _noticeCount)
            View.NoticeCanvas.IsVisible = false;
    }
}

/// <summary>Writes most messages into the log instead of showing them, and agrees to everything.</summary>
public sealed class PlaceHoldPopMessageManager : PopMessageManager
{
    public override void PushNotice(string message, float seconds) => GameLog.Info(LogModule.System, $"Push notice: {message} shown for {seconds}");
    public override void PushPopup(string message, Action<bool>? onCompleted, bool hasCancel) => onCompleted?.Invoke(true);
    public override void PushBlock(string message) => GameLog.Info(LogModule.System, $"Push block: {message}");
    public override void PopBlock() => GameLog.Info(LogModule.System, "Pop block");
}

internal sealed class PopMessage_ViewBinding : UdocUIViewResource
{
    public Control PopCanvas = null!;
    public TextBlock PopText = null!;
    public Button PopConfirm = null!;
    public Button PopCancel = null!;
    public Control NoticeCanvas = null!;
    public TextBlock NoticeText = null!;
    public Control BlockCanvas = null!;
    public TextBlock BlockText = null!;
}
