using Avalonia.Controls;

namespace Vantrel.Engine;

/// <summary>
/// A screen as a component: it opens with its object, is visible while the object is active, and closes when the object is
/// removed.
/// </summary>
public sealed class UiCanvas : SceneComponent
{
    [Stored]
    public UiMarkup? Markup { get; set; }

    [Stored]
    public UiBand Band { get; set; } = UiBand.Screens;

    /// <summary>Screens with a higher order are above others of their band.</summary>
    [Stored]
    public int Order
    {
        get;
        set
        {
            field = value;
            if (Root is not null)
                Root.ZIndex = UiHost.Depth(Band, value);
        }
    }

    /// <summary>Whether the screen's content is kept clear of notches. Its root must be a plain panel.</summary>
    [Stored]
    public bool IsInSafeArea { get; set; }

    /// <summary>The elements of the screen.</summary>
    public Control Root { get; private set; } = null!;

    private UiHost Ui => SceneHost.Current.Service<UiService>().Ui;

    protected override void OnCreated()
    {
        if (Markup is null)
            throw new InvalidOperationException($"The screen '{Object.Name}' has no markup.");

        Root = Markup.Build();
        if (IsInSafeArea && Root.GetType() == typeof(Panel))
            SafeArea.Wrap((Panel)Root);
        Ui.Open(Root, Band, Order);
    }

    protected override void OnEnabled() => Root.IsVisible = true;
    protected override void OnDisabled() => Root.IsVisible = false;
    protected override void OnRemoved() => Ui.Close(Root);
}
