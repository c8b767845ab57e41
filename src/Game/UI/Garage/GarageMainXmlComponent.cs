using Avalonia.Interactivity;
using Vantrel.Core.Delegate;

namespace Vantrel.Core;

/// <summary>Start button, folding of the vehicle strip, and hiding of the garage's panels during the showcase and under other screens.</summary>
public sealed class GarageMainXmlComponent : GarageXmlComponent, ILateUpdatable
{
    private const string StripCollapsed = "gp-strip-collapsed";
    private const float MaskShown = 200, MaskFaded = 600;

    private const float FirstShimmer = 2000, ShimmerInterval = 4000;

    /// <summary>Screens that hide the garage's panels. Only the hall and the vehicle should show through their translucent backgrounds.</summary>
    private static readonly UDocUIEnum[] ScreensAbove =
    [
        UDocUIEnum.MODE_SELECT_PANEL, UDocUIEnum.AMMUNITION_PANEL, UDocUIEnum.GAME_SETTING_PANEL, UDocUIEnum.BATTLE_CONFIG,
        UDocUIEnum.TECH_TREE_PANEL, UDocUIEnum.CREW_PANEL, UDocUIEnum.AVATAR_PANEL, UDocUIEnum.ARMY_WEAPON_PANEL
    ];

    /// <summary>False while another view of the vehicle, such as the showcase, hides the garage's panels.</summary>
    private readonly PropValue<bool> _defaultBarActive = new(true);
    private UiTimer? _mask;
    private UiTimer? _shimmer;

    /// <summary>Whether the vehicle strip is folded away, for a better view of the vehicle.</summary>
    public bool IsStripCollapsed => view.VehicleStrip.Classes.Contains(StripCollapsed);

    /// <summary>Hides the match button if there is no online layer.</summary>
    public override void OnActivate() => view.JoinMatchButton.IsVisible = NetworkDelegateUtil.GetLobbyPlayerCountDelegate is not null;

    public override void BindL10n() => view.StartBattleButton.Content = LocalizationManager.Get("StartBattle");

    public override void AddListeners()
    {
        base.AddListeners();
        view.StartBattleButton.Click += OnStartBattleClicked;
        view.CollapseStripButton.Click += OnCollapseClicked;
        view.JoinMatchButton.Click += OnJoinMatchClicked;
        Listen(_defaultBarActive, OnDefaultBarChanged);
        Listen(ArmorInspectService.IsActive, OnInspectionChanged);
        Listen<CamouflageToggledEvent>(OnCamouflageToggled);
        Listen<DecalPanelToggledEvent>(OnDecalPanelToggled);
        Listen<GarageHeroCameraToggledEvent>(OnHeroCameraToggled);
        Listen<GarageHeroFadeEvent>(OnHeroFade);
        _shimmer = view.StartBattleButton.Every(ShimmerInterval, () => UiAnimation.Play(view.Shimmer, "Shimmer"));
        _shimmer.Restart(FirstShimmer);
    }

    public override void RemoveListeners()
    {
        _shimmer?.Pause();
        _mask?.Pause();
        base.RemoveListeners();
    }

    public void LateUpdate(float dt)
    {
        view.DefaultBar.Opacity = Array.Exists(ScreensAbove, static screen => UDocUIManager.Instance.IsUIShown(screen)) ? 0 : 1;

        // Under the equipment panel, keep only the data sheet visible: it shows the effect of the equipment.
        view.DefaultBar.Classes.Set("gp-data-only", UDocUIManager.Instance.IsUIShown(UDocUIEnum.EQUIPMENT_PANEL));
    }

    private static void OnStartBattleClicked(object? sender, RoutedEventArgs e)
    {
        GarageManager.Instance.SelectShownVehicle();
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.MODE_SELECT_PANEL);
    }

    /// <summary>Selects the displayed vehicle, and offers to search for a match.</summary>
    private static void OnJoinMatchClicked(object? sender, RoutedEventArgs e)
    {
        GarageManager.Instance.SelectShownVehicle();
        VtrEventManager.FastDispatchEvent<NetworkBridgeJoinMatchEvent>();
    }

    private void OnCollapseClicked(object? sender, RoutedEventArgs e) => view.VehicleStrip.Classes.Set(StripCollapsed, !IsStripCollapsed);

    private void OnDefaultBarChanged(bool before, bool isActive)
    {
        view.DefaultBar.IsVisible = isActive;
        if (isActive)
            Entity.Get<GarageVehicleXmlComponent>()?.ScrollToSelected();
    }

    private void OnInspectionChanged(bool before, bool isInspecting) => _defaultBarActive.Set(!isInspecting);
    private void OnCamouflageToggled(CamouflageToggledEvent toggle) => _defaultBarActive.Set(!toggle.IsActive);
    private void OnDecalPanelToggled(DecalPanelToggledEvent toggle) => _defaultBarActive.Set(!toggle.IsActive);

    private void OnHeroCameraToggled(GarageHeroCameraToggledEvent toggle)
    {
        _defaultBarActive.Set(!toggle.IsActive);
        _mask?.Pause();

        // The back key ends the showcase, like other keys. Let the mask handle it, so that it does nothing else.
        view.HeroMask.Classes.Set(BackKey.AnswerClass, toggle.IsActive);
        if (toggle.IsActive)
        {
            view.HeroMask.IsVisible = true;
            view.HeroMask.Opacity = 1;
            _mask = view.HeroMask.After(MaskShown, () => view.HeroMask.Opacity = 0);
        }
        else
        {
            view.HeroMask.Opacity = 0;
            _mask = view.HeroMask.After(MaskFaded, () => view.HeroMask.IsVisible = false);
        }
    }

    private void OnHeroFade(GarageHeroFadeEvent fade) => view.HeroMask.Opacity = fade.FadeIn ? 1 : 0;
}
