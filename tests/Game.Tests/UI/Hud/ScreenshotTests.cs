/*
 * Checks three things around screenshots: the key that hides the HUD, the button that takes a
 * picture, and the saving of the files. The key tests compare the list of visible screens before
 * and after, which Seen reads from the document root. The button test drags the control and then
 * resizes the window, and the last test saves pictures straight through ScreenshotSaver.
 */
using System.Numerics;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Hud;

public sealed class ScreenshotTests : IDisposable
{
    private readonly HudField _field = new();

    private HeadlessGame Game => _field.Game;

    /// <summary>
    /// Does not ask for an empty error log, since the test of the saver provokes an error.
    /// </summary>
    public void Dispose() => _field.Dispose();

    [Fact]
    public void A_key_hides_every_screen_also_a_later_one_and_brings_back_exactly_those()
    {
        _field.SpawnPlayer();
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.FREE_CAMERA_PANEL);
        Game.Run(0.2f);
        // The panel was shown and removed before the key is pressed, so it must not come back with
        // the others.
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.FREE_CAMERA_PANEL);
        Control[] before = Seen();

        Game.Press(Key.F11);
        _field.OpenDisplays();
        Game.Run(0.2f);
        Assert.Empty(Seen());

        Game.Press(Key.F11);
        // Only asks that the earlier screens are back, since the displays opened in the meantime
        // may add to them.
        Assert.Empty(before.Except(Seen()));
        Assert.True(Game.IsSeen(Game.View<GameModePanel_ViewBinding>().Main));
        Assert.False(Game.IsSeen(Game.View<FreeCameraPanel_ViewBinding>().SceneView));
    }

    [Fact]
    public void The_back_key_only_brings_the_screens_back()
    {
        _field.SpawnPlayer();
        Control[] before = Seen();
        Game.Press(Key.F11);
        Game.Press(Key.Escape);
        // Compares the complete list, so a menu opened by Escape would fail the test as well.
        Assert.Equal(before, Seen());
    }

    [Fact]
    public void The_button_stays_at_the_edge_where_the_player_has_put_it_when_the_window_changes()
    {
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.SCREENSHOT_BUTTON);
        Game.Run(0.2f);
        Control button = Game.View<ScreenshotButton_ViewBinding>().ScreenshotBtn;
        Control screen = (Control)button.Parent!;
        Game.Drag(Game.MiddleOf(button), new Vector2(40, 300));
        Game.Run(0.5f);
        double gap = button.Bounds.Left;
        Assert.InRange(gap, 0, 50);

        Game.Display.SetSize(new Int2(1280, 720));
        Game.Run(0.5f);
        Assert.Equal(gap, button.Bounds.Left, 0.1);
        // The smaller window must not cut the button off at the bottom.
        Assert.InRange(button.Bounds.Bottom, 0, screen.Bounds.Height);
    }

    [Fact]
    public void Pictures_of_one_second_get_names_of_their_own_and_a_full_folder_only_a_line_in_the_log()
    {
        var picture = new PixelBlock(new Int2(8, 8), PixelFormat.Rgba8, new byte[8 * 8 * 4]);
        string?[] files = [.. Enumerable.Range(0, 3).Select(_ => ScreenshotSaver.SaveJpg(picture))];
        // Saves that fail return null, for which File.Exists is false, and equal names collapse in
        // Distinct. Either one lowers the count below 3.
        Assert.Equal(3, files.Distinct().Count(File.Exists));

        // A file with the folder's name prevents the creation of the folder.
        string folder = ScreenshotSaver.DesktopFolder();
        Directory.Delete(folder, recursive: true);
        File.WriteAllText(folder, "");
        string? saved = ScreenshotSaver.SaveJpg(picture);
        // The blocking file is removed before the checks, so a failing check does not leave it
        // behind.
        File.Delete(folder);
        Assert.Null(saved);
        Assert.StartsWith("Screenshot save failed", Assert.Single(Game.Errors), StringComparison.Ordinal);
    }

    private Control[] Seen() => [.. Game.Ui().Documents.Children.Where(Game.IsSeen)];
}
