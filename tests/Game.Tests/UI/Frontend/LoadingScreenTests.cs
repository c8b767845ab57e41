/*
 * Checks the loading screen on its own: its progress text, its changing tips, and its place above
 * other screens. Progress arrives as a recycled event sent through VtrEventManager, while the
 * detail and log lines are picked up as frames run. The view is looked up anew on each use, so the
 * tests read whichever panel is open at that moment.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Frontend;

public sealed class LoadingScreenTests : IDisposable
{
    private readonly HeadlessGame _game = SampleScreens.Start();

    private LoadingPanel_ViewBinding View => _game.View<LoadingPanel_ViewBinding>();

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// 3 of 8 is 37.5 % and becomes 38, 1 of 8 is 12.5 % and becomes 12, so halves go to the even
    /// neighbour. With 0 of 0 the text has to be 0% and not the result of a division by zero.
    /// </summary>
    [Theory]
    [InlineData(3, 8, "38%")]
    [InlineData(1, 8, "12%")]
    [InlineData(0, 0, "0%")]
    public void It_tells_how_far_loading_is(int current, int all, string expected)
    {
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.LOADING_PANEL);
        ProgressLoadingDetail detail = new();
        ProgressLoadingEvent progress = RecyclableVtrEvent.Get<ProgressLoadingEvent>();
        (progress.CurrentLoadIndex, progress.MaxLoadCount, progress.Information, progress.Detail) = (current, all, "maps", detail);
        VtrEventManager.DispatchEvent(progress);
        Assert.EndsWith(expected, View.StatusLabel.Text);

        // The scanner reuses its record for the next file.
        detail.Detail = "river.map";
        // Of several log entries only the latest may stay on the label.
        GameLog.Info("one");
        GameLog.Info("two");
        _game.Run(0.02f);
        Assert.Equal(("river.map", "[Info] two"), (View.DetailLabel.Text, View.LogLabel.Text));

        LoadingXmlCtrl.Current!.UpdateSceneLoadStatus("Building the map");
        Assert.Equal("Building the map", View.StatusLabel.Text);
    }

    [Fact]
    public void Tips_follow_each_other_with_a_pause_and_never_repeat_at_once()
    {
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.LOADING_PANEL);
        string last = "";
        for (int i = 0; i < 20; i++)
        {
            // The first tip has to be there almost at once. Later ones get 0.7 seconds for the
            // pause and the fading in, and each must be gone again within 5.1 seconds.
            _game.RunUntil(() => View.AdviceLabel.Opacity == 1, atMostSeconds: i == 0 ? 0.02f : 0.7f);
            Assert.NotEqual(last, View.AdviceLabel.Text);
            last = View.AdviceLabel.Text!;
            _game.RunUntil(() => View.AdviceLabel.Opacity == 0, atMostSeconds: 5.1f);
        }
    }

    [Fact]
    public void It_lies_above_an_open_question_and_leaves_its_picture_out_only_once()
    {
        GameDialog.ShowConfirm("Really?", null, hasCancel: false);
        UDocUIManager.Instance.ShowGameComponentUI<LoadingXmlCtrl>(UDocUIEnum.LOADING_PANEL, screen => screen.ShowBackground = false);
        _game.Run(0.1f);
        Assert.False(View.Background.IsVisible);
        Assert.True(View.root.ZIndex > _game.View<GameDialog_ViewBinding>().root.ZIndex);

        // Showing the panel again without the callback has to bring the picture back, so
        // ShowBackground = false holds for one showing only.
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.LOADING_PANEL);
        Assert.True(View.Background.IsVisible);
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.LOADING_PANEL);
        Assert.Null(LoadingXmlCtrl.Current);
    }
}
