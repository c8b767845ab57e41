/*
 * Runs the list of shared designs in the UGC panel. Tabs, search, refresh and the manager's
 * Changed event all end in LoadAsync, which queries WorkshopUgcManager and refills the list that
 * the rows are bound to. OnActivate must come before AddListeners, because it fills the tabs that
 * get their click handlers there. Rows are reused, so their buttons find their design through the
 * row's Tag at the time of the click.
 */
using Avalonia.Controls;
using Vantrel.Core.Delegate;
using WorkshopNetwork.Lobby;

namespace Frontend.Runtime.Impl.WorkshopImpl.UI.UgcUdoc;

/// <summary>The list of shared designs, with the option to share the design that is open in the workshop.</summary>
public sealed class NetUgcMainXmlComponent : UIChildComponent<UgcXmlCtrl, UgcPanel_ViewBinding>
{
    private readonly List<UgcInfo> _list = [];
    private (Button Button, EUgcQueryType Query)[] _tabs = [];
    /// <summary>
    /// Query of the selected tab. A search leaves it alone, so that refreshing or searching for
    /// nothing leads back to that tab.
    /// </summary>
    private EUgcQueryType _queryType;
    private EUgcType _ugcType;

    /// <summary>Generation counter of the requests: only the newest list is shown.</summary>
    private int _requestId;

    /// <summary>The query of the displayed list.</summary>
    private (EUgcQueryType Query, string Keyword)? _shown;
    /// <summary>
    /// Gives access to the design open in the current workshop; null if the registry resolves none.
    /// </summary>
    private IUgcShareProvider? _shareProvider;

    private static WorkshopUgcManager Designs => WorkshopService.Instance.UgcMgr;

    public override void OnActivate()
    {
        _tabs =
        [
            (view.HomeTabButton, EUgcQueryType.EUgcQueryTypeHome), (view.NewestTabButton, EUgcQueryType.EUgcQueryTypeNewest),
            (view.TopLikesTabButton, EUgcQueryType.EUgcQueryTypeTopLikes), (view.MineTabButton, EUgcQueryType.EUgcQueryTypeOwn)
        ];
        _ugcType = ctrl.Category switch { UgcCategory.Vehicle => EUgcType.EUgcTypeVehicle, UgcCategory.Map => EUgcType.EUgcTypeMap, _ => EUgcType.EUgcTypeAny };
        view.UgcList.MakeRow = MakeRow;
        view.UgcList.BindRow = (row, index) => Bind(row, _list[index]);
        view.MineTabButton.IsVisible = AccountManager.IsHttpLoginSucceed;   // guests have no designs on the server
        _shareProvider = UgcShareProviderRegistry.Resolve();
        // A panel for one category offers only a matching design: with a vehicle open, the bar can
        // show in the Vehicle and Any panels, but not in the Map panel. A true result also implies
        // that the provider is not null, which the line for the name relies on.
        bool canShare = AccountManager.IsHttpLoginSucceed && _shareProvider?.HasCurrent() == true && (ctrl.Category == UgcCategory.Any || ctrl.Category == _shareProvider.GetCategory());
        view.CurrentShareBar.IsVisible = canShare;
        view.CurrentShareNameLabel.Text = canShare ? _shareProvider!.GetCurrentName() : "";
        // Comes last, because loading needs the tabs, the type and the row delegates set above.
        ShowTab(EUgcQueryType.EUgcQueryTypeHome);
    }

    public override void BindL10n() =>
        view.TitleLabel.Text = LocalizationManager.Get(ctrl.Category switch { UgcCategory.Vehicle => "EUgcTypeVehicle", UgcCategory.Map => "EUgcTypeMap", _ => "UGC" });

    public override void AddListeners()
    {
        base.AddListeners();
        foreach ((Button button, EUgcQueryType query) in _tabs)
            button.Click += (_, _) => ShowTab(query);
        view.CloseButton.Click += (_, _) => Close();
        // Loads the selected tab without a keyword, so after a search this leaves the search
        // results.
        view.RefreshButton.Click += (_, _) => Load(_queryType, "");
        view.SearchButton.Click += (_, _) => Search();
        UDocUIUtil.OnEnter(view.SearchField, Search);
        view.ShareCurrentButton.Click += (_, _) => _shareProvider?.Share();
        Listen<NetworkHideUgcMainUIEvent>(_ => Close());
        // Kept in a local so that the handler is removed from the same manager it was added to,
        // whatever WorkshopService.Instance returns by then.
        WorkshopUgcManager designs = Designs;
        Listen(() => designs.Changed += ShowAgain, () => designs.Changed -= ShowAgain);
    }

    private static void Close() => UDocUIManager.Instance.RemoveUI(UDocUIEnum.UGC_PANEL);

    /// <summary>
    /// Must set every part that depends on the design, also the visibility, since the row may have
    /// shown another design before.
    /// </summary>
    private static void Bind(Control row, UgcInfo info)
    {
        row.Tag = info;
        row.Part<TextBlock>("uc-name").Text = info.DefinedName;
        row.Part<TextBlock>("uc-author").Text = info.Author;
        row.Part<TextBlock>("uc-desc").Text = info.Description;
        row.Part<TextBlock>("uc-desc").IsVisible = info.Description.Length > 0;
        row.Part<TextBlock>("uc-share-code").Text = info.ShareCode;
        row.Part<TextBlock>("uc-likes").Text = $"{info.LikeCount}";
        row.Part<TextBlock>("uc-dislikes").Text = $"{info.DislikeCount}";
        row.Part<TextBlock>("uc-downloads").Text = $"{info.DownloadCount}";
        row.Part<Button>("uc-like-btn").IsEnabled = row.Part<Button>("uc-dislike-btn").IsEnabled = AccountManager.IsHttpLoginSucceed;
    }

    /// <summary>
    /// The design is fixed when the question opens. If the row is bound to another one meanwhile,
    /// the action still gets the share code of the design named in the question.
    /// </summary>
    private void Ask(string textKey, UgcInfo info, Action<string> act) =>
        GameDialog.Ask(LocalizationManager.Format(textKey, info.DefinedName), () => act(info.ShareCode), AliveToken);

    /// <summary>
    /// Attaches the handlers once per row, before any design is known. Info() therefore reads the
    /// Tag on each click and needs Bind to have run.
    /// </summary>
    private Control MakeRow()
    {
        Control row = ctrl.GetTemplate("tpl-ugc-item")!.Clone();
        UgcInfo Info() => (UgcInfo)row.Tag!;
        row.Part<Button>("uc-like-btn").Click += (_, _) => Designs.VoteUgc(Info().Guid, EVoteType.EVoteTypeLike);
        row.Part<Button>("uc-dislike-btn").Click += (_, _) => Designs.VoteUgc(Info().Guid, EVoteType.EVoteTypeDislike);
        row.Part<Button>("uc-copy-btn").Click += (_, _) => Designs.CopyShareCode(Info().ShareCode);
        row.Part<Button>("uc-preview-btn").Click += (_, _) => Ask("PreviewUgcPopup", Info(), Designs.PreviewUgc);
        row.Part<Button>("uc-import-btn").Click += (_, _) => Ask("ImportUgcPopup", Info(), Designs.ImportUgc);
        row.Part<Button>("uc-preview-btn").IsVisible = _shareProvider is not null;   // a preview opens in the current workshop
        return row;
    }

    private void ShowTab(EUgcQueryType query)
    {
        _queryType = query;
        foreach ((Button button, EUgcQueryType own) in _tabs)
            button.Classes.Set("g-selected", own == query);
        Load(query, "");
    }

    /// <summary>
    /// Trims the input: "  tank " searches for "tank", while blanks alone reload the selected tab.
    /// </summary>
    private void Search()
    {
        string text = view.SearchField.Text?.Trim() ?? "";
        Load(text.Length == 0 ? _queryType : EUgcQueryType.EUgcQueryTypeSearch, text);
    }

    /// <summary>
    /// Repeats the displayed query rather than the selected tab, so search results stay search
    /// results. Does nothing before the first list has been shown.
    /// </summary>
    private void ShowAgain()
    {
        if (_shown is var (query, keyword))
            Load(query, keyword);
    }

    private void Load(EUgcQueryType query, string keyword) => LoadAsync(query, keyword).Forget("Listing shared designs");

    /// <summary>
    /// Each call takes the next number. If request 5 starts while 4 is waiting, the answer to 4
    /// finds 5 in _requestId and is discarded, whichever comes first.
    /// </summary>
    private async Task LoadAsync(EUgcQueryType query, string keyword)
    {
        // Read before the wait, so that the check afterwards concerns the token under which the
        // request began.
        CancellationToken alive = AliveToken;
        int own = ++_requestId;
        view.EmptyHintLabel.IsVisible = false;
        List<UgcInfo>? found = await Designs.QueryUgc(query, _ugcType, keyword);
        if (alive.IsCancellationRequested || own != _requestId)
            return;

        // If a refresh fails, keep the old list. If a different query fails, clear the list: its rows do not belong to that query.
        bool isOther = _shown != (query, keyword);
        // On the first load _shown is null, which differs from any query, so a failure then goes
        // on to show an empty list.
        if (found is null && !isOther)
            return;

        // Recorded even if a different query failed, so that the next Changed event tries that
        // query again.
        _shown = (query, keyword);
        _list.Clear();
        _list.AddRange(found ?? []);
        view.UgcList.ShowRows(_list.Count, fromTop: isOther);
        // A failed query gives null and no hint; only an answer without designs counts as empty.
        view.EmptyHintLabel.IsVisible = found is { Count: 0 };
    }
}
