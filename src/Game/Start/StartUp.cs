/*
 * Opens the login panel when the scene starts, and keeps a small view with version or notices on
 * screen for as long as that panel is shown. OnFrame compares the panel's state with _view and
 * opens or closes the view, so code that shows or hides the panel need not know about it.
 * OpenNotices and CloseNotices alone set _view, which is null exactly while no notices are open.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Shows the start screen, with the game's version or the notices that the regulated edition requires.</summary>
public class StartUp : AbstractStartUp
{
    /// <summary>Layer above the start screen and below its dialogs.</summary>
    private const int Order = 1;

    // The authorities require these notices in Chinese, whatever the player's language.
    private const string AgeNotice = "适龄提示：本游戏是一款装甲载具对战游戏，适用于年满16周岁及以上的用户。建议未成年人在家长监护下使用，并合理安排游戏时间。";
    private const string ReviewedAgeNotice = AgeNotice + "游戏设有实名认证系统，认证为未成年人的用户将接受游戏时间与消费管理。";
    private const string MinorsNotice = "未成年人仅可在规定时段内进行游戏。请使用真实身份信息完成实名认证。";

    private static readonly UiMarkup Markup = new("avares://Vantrel.Game/UI/Documents/startup_ui.axaml");

    public SceneObject? mainCanvasGo;

    private StartUp_ViewBinding? _view;

    protected override SceneObject? MainCanvas => mainCanvasGo;

    private static UiHost Ui => SceneHost.Current.Service<UiService>().Ui;

    protected override void OnAsyncStart()
    {
        MainCanvas?.Active = false;
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.LOGIN_PANEL);
        if (GameDataManager.isGovReviewedVersion)
            GameDialog.Tell(MinorsNotice);
    }

    protected override void OnFrame(float dt)
    {
        bool isWanted = UDocUIManager.Instance.IsUIShown(UDocUIEnum.LOGIN_PANEL);
        // The null check keeps a second view from being opened on the next frame; the other branch
        // runs on each frame without the panel, so closing must tolerate being repeated.
        if (isWanted && _view is null)
            OpenNotices();
        else if (!isWanted)
            CloseNotices();
    }

    /// <summary>
    /// Shows the login panel again before the message. If the notices had been closed, the next
    /// OnFrame opens them anew.
    /// </summary>
    protected override void OnLoadRuntimeFailed(string reason)
    {
        UDocUIManager.Instance.ShowGameComponentUI<LoginPanelCtrl>(UDocUIEnum.LOGIN_PANEL, screen => screen.ReturnToLogin());
        GameDialog.Tell(LocalizationManager.Format("LoadRuntimeFailed", reason));
    }

    protected override void OnRemoved()
    {
        // The view is opened in the UI service, not under this object, so it has to be closed
        // here.
        CloseNotices();
        base.OnRemoved();
    }

    private void OpenNotices()
    {
        bool isRegulated = GameDataManager.isSupervisedVersion;
        _view = new StartUp_ViewBinding();
        _view.BindView(Markup.Build());
        _view.VersionText.Text = isRegulated ? "" : $"{GameInfo.Build} · .NET {Environment.Version}";
        _view.CnBar.IsVisible = isRegulated;
        // The flag is read at the click, not when the view opens.
        _view.CnAgeBtn.Click += static (_, _) => GameDialog.Tell(GameDataManager.isGovReviewedVersion ? ReviewedAgeNotice : AgeNotice);
        Ui.Open(_view.root, UiBand.Screens, Order);
    }

    private void CloseNotices()
    {
        if (_view is not null)
            Ui.Close(_view.root);
        _view = null;
    }
}

internal sealed class StartUp_ViewBinding : UdocUIViewResource
{
    public TextBlock VersionText = null!;
    public Control CnBar = null!;
    public Button CnAgeBtn = null!;
}
