/*
 * Turns a tap on the scene into a list of the parts under it, and a click on a card into a
 * selection. OnTap has Collect cast a ray and gather the parts in _hits, then Show fills pooled
 * cards from them and places the panel beside the tap. Pick changes the selection through
 * gameMode, whose OnPickedChanged event leads back to RefreshSelected for the highlight. The list
 * closes when the edit type changes, or when a test drive or full rebuild begins.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>List of the parts under a tap, shown beside the tapped point. As parts may overlap, the player selects one in the list.</summary>
public sealed class VehicleWorkshopDragPickUIComponent : VehicleWorkshopUIComponent
{
    private const float RayMaxDistance = 5000;
    private const double PanelOffsetX = 14, PanelMargin = 8;

    /// <summary>
    /// Reused for each tap. Its length limits a tap to 16 collider hits, and several of them may
    /// belong to one part.
    /// </summary>
    private readonly RayHit[] _rayHits = new RayHit[16];

    /// <summary>The parts found, nearest first.</summary>
    private readonly List<DIYRuleGUIDViewData> _hits = [];
    private readonly List<Card> _cards = [];
    private UdocRowPool _cardPool = null!;
    private bool _isClickForPick;

    /// <summary>Where the list should appear in the scene view.</summary>
    private Point _anchor;

    public override void OnActivate()
    {
        _cardPool = new UdocRowPool(RootUI.GetTemplate("tpl-pick-card")!, (Panel)view.DragPickList.Content!);
        view.DragPickCloseButton.Click += (_, _) => Hide();
        // The panel's size is known only after layout, so the position set in Show has to be
        // corrected once the new cards have been measured.
        view.DragPickPanel.SizeChanged += (_, _) => ClampToScreen();

        // Keep pointer events from the scene below.
        view.DragPickPanel.PointerPressed += static (_, e) => e.Handled = true;
        view.DragPickPanel.PointerReleased += static (_, e) => e.Handled = true;
        ReadOptions();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<FreeCameraClickScreenEvent>(OnTap);
        Listen(gameMode.OnSavedOptions, ReadOptions);
        Listen(gameMode.OnPickedChanged, RefreshSelected);
        Listen(gameMode.CurEditType, (_, _) => Hide());
        Listen(gameMode.CurTestDrive, OnBusyChanged);
        Listen(gameMode.isFullRebuilding, OnBusyChanged);
    }

    public override void BindL10n() => view.DragPickTitleLabel.Text = LocalizationManager.Get("Pick");

    public override void OnDeactivate()
    {
        // Hide still uses the card pool, so it must come before Dispose.
        Hide();
        _cardPool.Dispose();
        base.OnDeactivate();
    }

    private void ReadOptions() => _isClickForPick = VehicleDIYSettingKeys.Get(VehicleDIYSettingKeys.ClickForPick, true);

    private void OnTap(FreeCameraClickScreenEvent tap)
    {
        if (!_isClickForPick || gameMode.CurEditType.Get() != EEditType.Object || gameMode.CurTestDrive.Get())
            return;

        Collect(tap.clickPos);
        Show(tap.clickPos);
    }

    private void Collect(Vector2 pixel)
    {
        // Cleared before the camera check, so that without a camera Show finds no hits and closes
        // the list instead of showing the last ones.
        _hits.Clear();
        if (CamManager.Instance.GetGameCamera() is not { } camera)
            return;

        // Parts have pick colliders on the gizmo layer. Plates and modules would only fill the hit buffer.
        int count = ScenePickUtil.Raycast(camera.ScreenRay(pixel), _rayHits, RayMaxDistance, 1 << SceneLayers.GizmoLayer, "Vehicle workshop");
        for (int i = 0; i < count; i++)
        {
            // A part may have several colliders, so it is added only at its first hit: hits on A,
            // B, A give the list A, B.
            if (_rayHits[i].Collider?.Object.Get<DIYRuleGUIDViewData>() is { } part && !_hits.Exists(known => known.ruleGUID == part.ruleGUID))
                _hits.Add(part);
        }
    }

    private void Show(Vector2 pixel)
    {
        _cardPool.Reset();
        _cards.Clear();
        // The tap goes from screen pixels to panel coordinates and then to those of SceneView, in
        // which the margin is set. A tap that hits no part ends here too, and so closes an open
        // list.
        if (_hits.Count == 0 || UiHost.Of(view.SceneView) is not { } ui || ui.Root.TranslatePoint(ui.ToPanel(pixel), view.SceneView) is not { } at)
        {
            Hide();
            return;
        }

        foreach (DIYRuleGUIDViewData hit in _hits)
        {
            Card card = _cardPool.Get(row => new Card(row, Pick), out _);
            card.Bind(hit.ruleGUID, hit.rule!.GetDisplayName());
            _cards.Add(card);
        }

        // Cards are taken with Get between Reset and End. Hide makes the same two calls with no
        // Get between them, which leaves no card in use.
        _cardPool.End();
        _anchor = at + new Point(PanelOffsetX, 0);
        SetVisible(view.DragPickPanel, true);
        ClampToScreen();
        RefreshSelected();
    }

    private void Hide()
    {
        _cardPool.Reset();
        _cardPool.End();
        _cards.Clear();
        SetVisible(view.DragPickPanel, false);
    }

    private void ClampToScreen()
    {
        // In a view 800 wide, a panel 200 wide may start at 800 - 200 - 8 = 592 at most: an anchor
        // at 700 becomes 592, one at 300 stays. The outer Max wins if the panel is larger than the
        // view, so its top left corner stays in sight.
        Size viewSize = view.SceneView.Bounds.Size, own = view.DragPickPanel.Bounds.Size;
        view.DragPickPanel.Margin = new Thickness(
            Math.Max(PanelMargin, Math.Min(_anchor.X, viewSize.Width - own.Width - PanelMargin)),
            Math.Max(PanelMargin, Math.Min(_anchor.Y, viewSize.Height - own.Height - PanelMargin)), 0, 0);
    }

    private void RefreshSelected()
    {
        foreach (Card card in _cards)
            card.Button.Classes.Set(SelectedClass, gameMode.SelectedRules.Any(rule => rule.ruleGuid == card.RuleGuid));
    }

    private void Pick(Card card)
    {
        // The part may have been removed since the list was built, in which case the list is out
        // of date and closes. After a normal pick it stays open, so that the player can try
        // another part.
        if (gameMode.GetRule(card.RuleGuid) is null)
            Hide();
        else if (gameMode.isMultiSelectHeld.Get())
            gameMode.ToggleInHierarchy(card.RuleGuid);
        else
            gameMode.PickInHierarchy(card.RuleGuid);
    }

    private void OnBusyChanged(bool before, bool isBusy)
    {
        // Only the start of a test drive or rebuild matters; its end does not bring the list back.
        if (isBusy)
            Hide();
    }

    private sealed class Card
    {
        public Card(Control row, Action<Card> pick)
        {
            Button = row.Part<Button>("card-button");
            Button.Click += (_, _) => pick(this);
        }

        public Button Button { get; }
        public string RuleGuid { get; private set; } = "";

        /// <summary>
        /// The click handler passes the card itself, so a reused card needs only a new GUID and
        /// caption.
        /// </summary>
        public void Bind(string ruleGuid, string text) => (RuleGuid, Button.Content) = (ruleGuid, text);
    }
}
