using Avalonia.Controls;
using Vantrel.Core.Delegate;
using WorkshopNetwork.Lobby;

namespace Frontend.Runtime.Impl.WorkshopImpl.UI.UgcUdoc;

/// <summary>Lists shared designs, and offers to share the one that is open.</summary>
public sealed class NetUgcMainXmlComponent : UIChildComponent
{
    private readonly List<UgcInfo> _list = [];
    private (Button Button, EUgcQueryType Query)[] _tabs = [];
    private EUgcQueryType _queryType;
    private EUgcType _ugcType;

    /// <summary>Counts the lists that were asked for. Only the newest shows.</summary>
    private int _asked;

    /// <summary>What the list on the screen was asked for.</summary>
    private (EUgcQueryType Query, string Keyword)? _shown;
    private IUgcShareProvider? _shareProvider;

    private UgcXmlCtrl Ctrl => (UgcXmlCtrl)RootUI;
    private UgcPanel_ViewBinding View => (UgcPanel_ViewBinding)RootUI.ViewResource;
    private static WorkshopUgcManager Designs => WorkshopService.Instance.UgcMgr;

    public override void OnActivate()
    {
        _tabs =
        [
            (View.HomeTabButton, EUgcQueryType.EUgcQueryTypeHome), (View.NewestTabButton, EUgcQueryType.EUgcQueryTypeNewest),
            (View.TopLikesTabButton, EUgcQueryType.EUgcQueryTypeTopLikes), (View.MineTabButton, EUgcQueryType.EUgcQueryTypeOwn)
        ];
        _ugcType = Ctrl.Category switch { UgcCategory.Vehicle => EUgcType.EUgcTypeVehicle, UgcCategory.Map => EUgcType.EUgcTypeMap, _ => EUgcType.EUgcTypeAny };
        View.UgcList.MakeRow = MakeRow;
        View.UgcList.BindRow = (row, index) => Bind(row, _list[index]);
        View.MineTabButton.IsVisible = AccountManager.IsHttpLoginSucceed;   // guests have none
        _shareProvider = UgcShareProviderRegistry.Resolve();
        bool canShare = AccountManager.IsHttpLoginSucceed && _shareProvider?.HasCurrent() == true && (Ctrl.Category == UgcCategory.Any || Ctrl.Category == _shareProvider.GetCategory());
        View.CurrentShareBar.IsVisible = canShare;
        View.CurrentShareNameLabel.Text = canShare ? _shareProvider!.GetCurrentName() : "";
        ShowTab(EUgcQueryType.EUgcQueryTypeHome);
    }

    public override void BindL10n() =>
        View.TitleLabel.Text = LocalizationManager.Get(Ctrl.Category switch { UgcCategory.Vehicle => "EUgcTypeVehicle", UgcCategory.Map => "EUgcTypeMap", _ => "UGC" });

    public override void AddListeners()
    {
        base.AddListeners();
        foreach ((Button button, EUgcQueryType query) in _tabs)
            button.Click += (_, _) => ShowTab(query);
        View.CloseButton.Click += (_, _) => Close();
        View.RefreshButton.Click += (_, _) => Load(_queryType, "");
        View.SearchButton.Click += (_, _) => Search();
        UDocUIUtil.OnEnter(View.SearchField, Search);
        View.ShareCurrentButton.Click += (_, _) => _shareProvider?.Share();
        Hear<NetworkHideUgcMainUIEvent>(OnHide);
        WorkshopUgcManager designs = Designs;
        Hear(() => designs.Changed += ShowAgain, () => designs.Changed -= ShowAgain);
    }

    private static void Close() => UDocUIManager.Instance.RemoveUI(UDocUIEnum.UGC_PANEL);

    private static T Find<T>(Control row, string name) where T : Control => UDocUIUtil.FindElement<T>(row, name)!;

    private static void Bind(Control row, UgcInfo info)
    {
        row.Tag = info;
        Find<TextBlock>(row, "uc-name").Text = info.DefinedName;
        Find<TextBlock>(row, "uc-author").Text = info.Author;
        Find<TextBlock>(row, "uc-desc").Text = info.Description;
        Find<TextBlock>(row, "uc-desc").IsVisible = info.Description.Length > 0;
        Find<TextBlock>(row, "uc-share-code").Text = info.ShareCode;
        Find<TextBlock>(row, "uc-likes").Text = $"{info.LikeCount}";
        Find<TextBlock>(row, "uc-dislikes").Text = $"{info.DislikeCount}";
        Find<TextBlock>(row, "uc-downloads").Text = $"{info.DownloadCount}";
        Find<Button>(row, "uc-like-btn").IsEnabled = Find<Button>(row, "uc-dislike-btn").IsEnabled = AccountManager.IsHttpLoginSucceed;
    }

    private static void Ask(string textKey, UgcInfo info, Action<string> act) => GameDialog.ShowConfirm(LocalizationManager.Format(textKey, info.DefinedName), isAgreed =>
    {
        if (isAgreed)
            act(info.ShareCode);
    }, hasCancel: true);

    private void OnHide(NetworkHideUgcMainUIEvent hide) => Close();

    private Control MakeRow()
    {
        Control row = Ctrl.GetTemplate("tpl-ugc-item")!.Clone();
        UgcInfo Info() => (UgcInfo)row.Tag!;
        Find<Button>(row, "uc-like-btn").Click += (_, _) => Designs.VoteUgc(Info().Guid, EVoteType.EVoteTypeLike);
        Find<Button>(row, "uc-dislike-btn").Click += (_, _) => Designs.VoteUgc(Info().Guid, EVoteType.EVoteTypeDislike);
        Find<Button>(row, "uc-copy-btn").Click += (_, _) => Designs.CopyShareCode(Info().ShareCode);
        Find<Button>(row, "uc-preview-btn").Click += (_, _) => Ask("PreviewUgcPopup", Info(), Designs.PreviewUgc);
        Find<Button>(row, "uc-import-btn").Click += (_, _) => Ask("ImportUgcPopup", Info(), Designs.ImportUgc);
        Find<Button>(row, "uc-preview-btn").IsVisible = _shareProvider is not null;   // it shows in an open workshop
        return row;
    }

    private void ShowTab(EUgcQueryType query)
    {
        _queryType = query;
        foreach ((Button button, EUgcQueryType own) in _tabs)
            button.Classes.Set("g-selected", own == query);
        Load(query, "");
    }

    private void Search()
    {
        string text = View.SearchField.Text?.Trim() ?? "";
        Load(text.Length == 0 ? _queryType : EUgcQueryType.EUgcQueryTypeSearch, text);
    }

    private void ShowAgain()
    {
        if (_shown is var (query, keyword))
            Load(query, keyword);
    }

    private void Load(EUgcQueryType query, string keyword) => LoadAsync(query, keyword).Forget("Listing shared designs");

    private async Task LoadAsync(EUgcQueryType query, string keyword)
    {
        CancellationToken alive = AliveToken;
        int own = ++_asked;
        View.EmptyHintLabel.IsVisible = false;
        List<UgcInfo>? found = await Designs.QueryUgc(query, _ugcType, keyword);
        if (alive.IsCancellationRequested || own != _asked)
            return;

        // A list that could not be refreshed still says more than none; another one's rows would stand below the wrong tab.
        bool isOther = _shown != (query, keyword);
        if (found is null && !isOther)
            return;

        _shown = (query, keyword);
        _list.Clear();
        _list.AddRange(found ?? []);
        View.UgcList.ShowRows(_list.Count, fromTop: isOther);
        View.EmptyHintLabel.IsVisible = found is { Count: 0 };
    }
}
