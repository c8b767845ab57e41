using System.Numerics;
using Avalonia;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Tests.UI.Framework;

/// <summary>A player's input to a headless game: real events at the positions of the elements.</summary>
internal static class PlayerHands
{
    private const float Frame = 0.02f;

    public static UiHost Ui(this HeadlessGame game) => game.Host.Service<UiService>().Ui;

    /// <summary>The named elements of a document screen that is open.</summary>
    public static T View<T>(this HeadlessGame game) where T : UdocUIViewResource => OpenView<T>();

    /// <summary>The named elements of an open document screen, for code without a <see cref="HeadlessGame"/>, such as a game in a window.</summary>
    public static T OpenView<T>() where T : UdocUIViewResource =>
        GameWorldRunner.World!.Entities.Values.SelectMany(entity => entity.Components).OfType<UIGameComponent>().Select(screen => screen.ViewResource).OfType<T>().Single();

    /// <summary>The controller of a canvas screen that is open.</summary>
    public static T Screen<T>(this HeadlessGame game) where T : CanvasGameComponent => Canvases<T>().Single();

    /// <summary>A part of a screen that is open.</summary>
    public static T Part<T>() where T : UIChildComponent => Canvases<T>().Single();

    public static bool IsOpen<T>(this HeadlessGame game) where T : CanvasGameComponent => Canvases<T>().Any();

    /// <summary>Clicks into the middle of an element. If another element covers it, that one is clicked.</summary>
    public static void Click(this HeadlessGame game, Control element, MouseButton button = MouseButton.Left)
    {
        game.WaitUntilClickable();
        game.Click(game.MiddleOf(element), button);
    }

    /// <summary>Clicks into the middle of an element in a list, which may have to be scrolled to.</summary>
    public static void ScrollAndClick(this HeadlessGame game, Control element)
    {
        game.Run(Frame);
        element.BringIntoView();
        game.Click(element);
    }

    public static void Click(this HeadlessGame game, Vector2 at, MouseButton button = MouseButton.Left)
    {
        InputDevices devices = game.Host.Service<InputDevices>();
        devices.Queue(new InputEvent(InputEventKind.MouseMove) { Position = at });
        devices.Queue(new InputEvent(InputEventKind.MouseDown) { Position = at, Code = (int)button });
        game.Run(Frame);
        devices.Queue(new InputEvent(InputEventKind.MouseUp) { Position = at, Code = (int)button });
        game.Run(Frame);
    }

    /// <param name="game">The game.</param>
    /// <param name="from">Position at which the button is pressed.</param>
    /// <param name="to">Position at which it is released.</param>
    /// <param name="before">Called before the release.</param>
    public static void Drag(this HeadlessGame game, Vector2 from, Vector2 to, Action? before = null)
    {
        foreach ((InputEventKind kind, Vector2 at) in (ReadOnlySpan<(InputEventKind, Vector2)>)
            [(InputEventKind.MouseMove, from), (InputEventKind.MouseDown, from), (InputEventKind.MouseMove, to), (InputEventKind.MouseUp, to)])
        {
            if (kind == InputEventKind.MouseUp)
                before?.Invoke();
            game.Host.Service<InputDevices>().Queue(new InputEvent(kind) { Position = at });
            game.Run(Frame);
        }
    }

    /// <summary>Drags a slider from its middle by this fraction of its width.</summary>
    public static void Slide(this HeadlessGame game, Control slider, float share)
    {
        slider.BringIntoView();
        game.Run(0.1f);
        Vector2 middle = game.MiddleOf(slider);
        game.Drag(middle, middle + new Vector2(share * (float)slider.Bounds.Width * game.Ui().Scale, 0));
    }

    public static void Hold(this HeadlessGame game, Key key)
    {
        game.Host.Service<InputDevices>().Queue(new InputEvent(InputEventKind.KeyDown) { Code = (int)key });
        game.Run(Frame);
    }

    public static void LetGo(this HeadlessGame game, Key key)
    {
        game.Host.Service<InputDevices>().Queue(new InputEvent(InputEventKind.KeyUp) { Code = (int)key });
        game.Run(Frame);
    }

    public static void Press(this HeadlessGame game, Key key)
    {
        // A player reads a dialog before he cancels it.
        while (key == Key.Escape && GameDialog.IsAsking && !GameDialog.IsSeen)
            game.Run(Frame);
        game.Hold(key);
        game.LetGo(key);
    }

    public static void Type(this HeadlessGame game, string text)
    {
        game.Host.Service<InputDevices>().Queue(new InputEvent(InputEventKind.Text) { Text = text });
        game.Run(Frame);
    }

    /// <summary>
    /// Waits for the layout of screens that have just opened, and until they accept clicks. Frame by frame: on a busy machine, a game in real time
    /// would turn the three frames into one long one.
    /// </summary>
    public static void WaitUntilClickable(this HeadlessGame game)
    {
        for (int i = 0; i < 3 || game.Ui().Input.IsIgnoringClicks; i++)
            game.Run(Frame);
    }

    /// <summary>Gives animations time to end: an element that has just appeared or grown still moves, and others may still disappear.</summary>
    public static void LetSettle(this HeadlessGame game)
    {
        for (int i = 0; i < 15; i++)
            game.Run(Frame);
    }

    /// <summary>True if the element is visible, even if another covers it.</summary>
    public static bool IsSeen(this HeadlessGame game, Control element) => element.IsEffectivelyVisible && element.Opacity > 0;

    public static Vector2 MiddleOf(this HeadlessGame game, Control element)
    {
        var middle = new Point(element.Bounds.Width / 2, element.Bounds.Height / 2);
        return game.Ui().ToScreen(element.TranslatePoint(middle, game.Ui().Root) ?? throw new InvalidOperationException($"{element.Name} is not on the screen."));
    }

    private static IEnumerable<T> Canvases<T>() => GameWorldRunner.World!.Entities.Values.SelectMany(static entity => entity.Components).OfType<T>();
}
