/*
 * Stages the sign-in, profile and workshop screens for the picture tour, opening each, waiting for
 * its content and closing it before the next. ShowStart prepares settings that hold for the whole
 * tour and so does that part even when the sign-in pictures are not wanted. ShowProfile reports
 * made-up battles before it opens the statistics, and ShowWorkshop slows a download down so that
 * it can be seen in progress.
 */
using Avalonia.Controls;
using Frontend.Runtime.Impl.WorkshopImpl;
using Frontend.Runtime.Impl.WorkshopImpl.Event;
using Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests;
using Vantrel.Tests.UI.Framework;
using WorkshopNetwork.Common;

namespace Vantrel.Bench.Screens;

// Pictures of screens between battles that need the server.
internal sealed partial class OnlinePictures
{
    /// <summary>Shows the sign-in screens before the player signs in.</summary>
    protected override async Task ShowStart(Options options)
    {
        KeyValueStore.Shared.Set("DISCORD_INVITE_V2", 1);   // the invitation comes once, and lies over other screens
        // Set ahead of the check for "login", so that later screens use the touch layout even if
        // the sign-in pictures are left out.
        if (_isMobile)
            CommonDataManager.Instance.GetControlSetting().InputDeviceType = InputDeviceType.ForceTouchScreen;
        if (!IsWanted(options, "login"))
            return;

        await Keep("login", frames: 20);
        LoginCard_ViewBinding card = ((LoginPanelCtrl)PlayerHands.Part<LoginPanelCommonComponent>().RootUI).AuthView;
        Press(card.QrTab);
        // The code is pictured only once its image has arrived.
        await Until(() => card.QrImage.Sprite is not null);
        await Keep("login-qr");
        // Goes back to the account tab, so that the card is left as it was for the sign-in that
        // follows.
        Press(card.AccountTab);
    }

    private async Task ShowProfile()
    {
        // The reports below use tanks[0] to tanks[5], so the list must hold at least six vehicles.
        VehicleInfo[] tanks = [.. VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: true)];
        for (int i = 0; i < 12; i++)
        {
            // Gives a mixed but repeatable run of kills: 0, 2, 4, 1, 3 and then again from 0. For
            // i = 3 that makes 1 kill, 649 damage, 360 blocked and 4 hits, on the second vehicle.
            int kills = i * 7 % 5;
            // Each report is awaited, so all twelve are sent before the statistics are opened.
            await AccountManager.Instance.ReportBattle(new ReportBattleRequest { vehicleGuid = tanks[i / 2].GetLoadGUID(), kills = kills, damage = 400 * kills + 83 * i, blockedDamage = 120 * i, hitCount = 3 * kills + 1, durationMs = 420_000 });
        }

        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.AVATAR_PANEL);
        await Until(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.AVATAR_PANEL));
        await Keep("statistics", frames: 40);
        Press(PlayerHands.OpenView<AvatarPanel_ViewBinding>().VehicleTabButton);
        await Keep("statistics-vehicles", frames: 30);
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.AVATAR_PANEL);
    }

    private async Task ShowWorkshop()
    {
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.NET_WORKSHOP);
        NetWorkshop_ViewBinding view = PlayerHands.OpenView<NetWorkshop_ViewBinding>();
        // The grid fills only after the list of packages has come, and the search below reads that
        // list.
        await Until(() => view.ModGrid.Children.Count > 0);
        await Keep("workshop", frames: 40);
        ModPackageQueryInfo tank = WorkshopService.Instance.ModPackageList.Find(static package => package.DisplayName.Contains("Cromwell"))!;
        VtrEventManager.DispatchEvent(new ShowWorkshopDetailEvent { Info = tank });
        await Keep("workshop-package", frames: 40);
        Press(view.DetailCloseButton);
        // The limit must be in place before the subscription starts, or the download could be over
        // before the two pictures of it are taken.
        DownloadThrottleManager.Instance.SetOverrideBytesPerSecond(100_000);
        await WorkshopService.Instance.Remote.SubscribeAsync(tank);
        Press(view.DownloadTabButton);
        await Keep("workshop-downloads", frames: 20);
        Press(view.CloseButton);
        await Keep("garage-downloads", frames: 20);
        // Lifts the limit of 100,000 bytes a second again, after the garage picture that still
        // shows the download.
        DownloadThrottleManager.Instance.SetOverrideBytesPerSecond(-1);

        UgcXmlCtrl.Open(default);
        await Until(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.UGC_PANEL));
        await Keep("designs", frames: 30);
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.UGC_PANEL);

        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.CAMOUFLAGE_PANEL);
        await Until(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.CAMOUFLAGE_PANEL));
        CamouflagePanel_ViewBinding paint = PlayerHands.OpenView<CamouflagePanel_ViewBinding>();
        Press(paint.SkinCenterButton);
        // The skins are loaded after the button is pressed, so the picture waits for the first of
        // them.
        await Until(() => paint.SkinCenterGrid.Children.Count > 0);
        await Keep("skins", frames: 40);
        Press(paint.SkinCenterLocalButton);
        await Keep("skins-local");
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.CAMOUFLAGE_PANEL);

        GameNewsUtil.ShowFeature();
        await Keep("news", frames: 40);
        // The news is closed before the banner is shown, so that each has a picture of its own.
        GameNewsUtil.CloseFeature();
        AdManager.ShowBanner();
        await Keep("banner", frames: 40);
        AdManager.HideBanner();
    }
}
