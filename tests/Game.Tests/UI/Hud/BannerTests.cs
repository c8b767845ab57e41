using Avalonia;
using Avalonia.Controls;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.GameMode;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Hud;

public sealed class BannerTests : IDisposable
{
    private readonly Battlefield _field = new();
    private readonly Adverts _adverts = new();

    public void Dispose()
    {
        _adverts.IsThere = false;
        AdManager.RegisterProvider(_adverts);
        _field.Dispose();
    }

    [Fact]
    public void The_servers_banner_lies_on_no_text_of_any_battle()
    {
        AdManager.RegisterProvider(_adverts);
        var covered = new List<string>();
        foreach (BaseGameMode mode in (BaseGameMode[])[new TotalWarGameMode(), new CaptureZoneGameMode(), new WarZoneGameMode(), new RoguelikeGameMode(), new CommanderGameMode()])
        {
            _field.Game.Click(_field.Game.OpenForm(mode).ConfirmButton);
            _field.Game.RunUntil(static () => BattleSteps.IsShown(UDocUIEnum.GAME_MODE_PANEL) && !AssetBundleManager.IsLoadingScene && !BattleSteps.IsShown(UDocUIEnum.LOADING_PANEL), atMostSeconds: 60);
            UDocUIManager.Instance.ShowGameComponentUI<OrvelAdBannerCtrl>(UDocUIEnum.ORVEL_AD_BANNER, static banner => banner.Bind(new OrvelAdBannerData("Tournament", "On Sunday", null, null, static () => { }, static () => { })));
            _field.Game.Run(0.5f);
            Assert.True(AdManager.IsBannerShown);
            Rect card = AreaOf(_field.Game.View<OrvelAdBanner_ViewBinding>().CardButton);
            covered.AddRange(_field.Game.Ui().Root.GetVisualDescendants().OfType<TextBlock>()
                .Where(text => text is { IsEffectivelyVisible: true, Text.Length: > 0 } && text.FindAncestorOfType<Button>()?.Name != "gen_CardButton" && AreaOf(text).Intersects(card))
                .Select(text => $"{mode.GetType().Name}: {text.Name} '{text.Text}'"));
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.ORVEL_AD_BANNER);
            _field.Leave();
        }

        Assert.Empty(covered);
    }

    private Rect AreaOf(Control element) => new Rect(element.Bounds.Size).TransformToAABB(element.TransformToVisual(_field.Game.Ui().Root)!.Value);
}
