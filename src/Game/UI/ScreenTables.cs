/*
 * Fills the maps in which the two UI managers look up the controller type for a screen key. Both
 * registration methods add to the same document map with Dictionary.Add, which throws on a
 * duplicate, so a key may be registered only once across all of them and neither method can run
 * twice on the same map. OpenMainLayers has to come after AddUITypeMapping, which registers the
 * layers it opens.
 */
namespace Vantrel.Core;

/// <summary>Registers the controller of each screen. A screen without one cannot be opened.</summary>
public static partial class ScreenTables
{
    /// <summary>Registers screens with their markup: those needed before any package is loaded, or that must open without delay.</summary>
    public static void RegisterPreloadedUdocs()
    {
        AddPreloaded<GameDialogCtrl>(UDocUIEnum.GAME_DIALOG, "gamedialog_ui");
        AddPreloaded<LoginPanelCtrl>(UDocUIEnum.LOGIN_PANEL, "login_ui");
        AddPreloaded<PrivacyPromptCtrl>(UDocUIEnum.PRIVACY_PANEL, "privacy_ui");
        AddPreloaded<LoadingXmlCtrl>(UDocUIEnum.LOADING_PANEL, "loading_ui");
        AddPreloaded<GameLogOverlayCtrl>(UDocUIEnum.GAME_LOG_OVERLAY, "gamelogoverlay_ui");
        AddPreloaded<BattleConfigCtrl>(UDocUIEnum.BATTLE_CONFIG, "battleconfig_ui");
    }

    /// <summary>Registers all other screens, including those of the garage, the battle and the online features.</summary>
    public static void AddUITypeMapping()
    {
        Dictionary<UDocUIEnum, Type> documents = UDocUIManager.Instance.TypeMapping;
        documents.Add(UDocUIEnum.GAME_MAIN_OVERLAY, typeof(GameMainOverlayXmlCtrl));
        documents.Add(UDocUIEnum.ORVEL_AD_BANNER, typeof(OrvelAdBannerCtrl));
        documents.Add(UDocUIEnum.GARAGE_PANEL, typeof(GarageXmlCtrl));
        documents.Add(UDocUIEnum.MODE_SELECT_PANEL, typeof(ModeSelectXmlCtrl));
        documents.Add(UDocUIEnum.ARMOR_PANEL, typeof(ArmorXmlCtrl));
        documents.Add(UDocUIEnum.CAMOUFLAGE_PANEL, typeof(CamouflageXmlCtrl));
        documents.Add(UDocUIEnum.DECAL_PANEL, typeof(DecalXmlCtrl));
        documents.Add(UDocUIEnum.GUN_MARK_PANEL, typeof(GunMarkXmlCtrl));
        documents.Add(UDocUIEnum.AMMUNITION_PANEL, typeof(AmmunitionXmlCtrl));
        documents.Add(UDocUIEnum.VEHICLE_PICK_PANEL, typeof(VehiclePickXmlCtrl));
        documents.Add(UDocUIEnum.FREE_CAMERA_PANEL, typeof(FreeCameraXmlCtrl));
        documents.Add(UDocUIEnum.REPLAY_PANEL, typeof(ReplayXmlCtrl));
        documents.Add(UDocUIEnum.REPLAY_PLAYBACK_OVERLAY, typeof(ReplayPlaybackXmlCtrl));
        documents.Add(UDocUIEnum.GAME_SETTING_PANEL, typeof(GameSettingXmlCtrl));
        documents.Add(UDocUIEnum.VEHICLE_WORKSHOP_UI, typeof(VehicleWorkshopUICtrl));
        documents.Add(UDocUIEnum.MAP_WORKSHOP_UI, typeof(MapWorkshopUICtrl));
        documents.Add(UDocUIEnum.HISTORICAL_GAME_MODE, typeof(HistoricalGameModeUICtrl));
        documents.Add(UDocUIEnum.SOCIAL_PANEL, typeof(SocialPanelCtrl));

        // This map is replaced as a whole, unlike the document map, so entries put into it earlier
        // are lost. The garage and battle screens are therefore added after the assignment.
        UIManager.Instance.TypeMapping = new Dictionary<UIEnum, Type>
        {
            [UIEnum.BANPICK_UI] = typeof(BanPickUICtrl),
            [UIEnum.HUD_CUSTOMIZE_UI] = typeof(HudCustomizeUICtrl),
            [UIEnum.GAME_MAIN_UI] = typeof(GameMainUICtrl),
            [UIEnum.DISCORD_UI] = typeof(DiscordUICtrl)
        };
        AddGarageScreens(documents, UIManager.Instance.TypeMapping);
        AddBattleScreens(documents, UIManager.Instance.TypeMapping);
        // Registered is null when there is no online layer; its screens are then simply absent
        // from the map.
        IOnlineLayer.Registered?.AddScreens(documents);
    }

    /// <summary>Opens the layers that stay open while the game runs.</summary>
    public static void OpenMainLayers()
    {
        UIManager.Instance.ShowUI(UIEnum.GAME_MAIN_UI);
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.GAME_MAIN_OVERLAY);
        // NETWORK_PANEL is not among the keys listed in this class body, so it is opened only if
        // something else has registered it. The check keeps the game starting without it.
        if (UDocUIManager.Instance.TypeMapping.ContainsKey(UDocUIEnum.NETWORK_PANEL))
            UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.NETWORK_PANEL);
    }

    /// <summary>
    /// Registers the controller and its markup in one step, so that neither is forgotten. The asset
    /// key gets the ".udoc" ending that load paths use: "login_ui" is stored as "login_ui.udoc".
    /// </summary>
    private static void AddPreloaded<T>(UDocUIEnum key, string markup) where T : UIGameComponent
    {
        UDocUIManager.Instance.TypeMapping.Add(key, typeof(T));
        UDocUIManager.Instance.PreloadedAssets.Add($"{markup}.udoc", new UiMarkup($"avares://Vantrel.Game/UI/Documents/{markup}.axaml"));
    }
}
