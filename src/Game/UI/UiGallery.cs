using Avalonia;
using Avalonia.Controls;
using Avalonia.Markup.Xaml.Styling;
using Avalonia.Media;
using Vantrel.Data;
using Vantrel.Engine;

namespace Vantrel.Core;

/// <summary>Gallery pages with styles and controls of the UI, for testing.</summary>
public static class UiGallery
{
    private static readonly UiMarkup Markup = new("avares://Vantrel.Game/UI/Documents/gallery.axaml");
    private static readonly UiMarkup ViewsMarkup = new("avares://Vantrel.Game/UI/Documents/galleryviews.axaml");
    private static readonly UiMarkup MenuMarkup = new("avares://Vantrel.Game/UI/Documents/gallerymenu.axaml");

    public static Control Build()
    {
        Control root = Markup.Build();
        var view = new Gallery_ViewBinding();
        view.BindView(root);

        var theme = (Avalonia.Styling.Styles)Application.Current!.Styles[0];
        AddSamples(view, theme.Resources);
        foreach (IResourceProvider part in ((ResourceDictionary)theme.Resources).MergedDictionaries)
            AddSamples(view, part is ResourceInclude file ? file.Loaded : (IResourceDictionary)part);
        return root;
    }

    /// <summary>
    /// Opens the page for controls that need a running game with a map: the canvas minimap, and the preview of a sight. Closed by
    /// destroying the returned object.
    /// </summary>
    public static SceneObject OpenViews(UserSightData sight, Camera camera)
    {
        SceneObject page = Scene.Create("Gallery");
        UiCanvas canvas = page.Add<UiCanvas>(static screen => screen.Markup = ViewsMarkup);
        page.Add<UserSightPreviewDriver>(preview => (preview.sightData, preview.camera) = (sight, camera));
        DragScaleableUI frame = canvas.Root.Part<DragScaleableUI>("Frame");
        (frame.upscaleBtn, frame.downscaleBtn) = (UDocUIUtil.FindElement<Button>(frame, "Larger"), UDocUIUtil.FindElement<Button>(frame, "Smaller"));
        canvas.Root.Part<MiniMapManager>("Map").TryInitialize();
        return page;
    }

    /// <summary>Builds the page for controls that need loaded content: menu widgets, and the small package list.</summary>
    public static Control BuildMenu()
    {
        Control root = MenuMarkup.Build();
        ModeMiscConfig[] modes = [.. ConfigManager.Instance.GetConfigList<ModeMiscConfig>(EConfigType.ModeMisc).OrderBy(static mode => mode.priority)];
        VirtualizedList list = root.Part<VirtualizedList>("Modes");
        list.MakeRow = root.Part<TemplateSlot>("ModeCell").Clone;
        list.BindRow = (cell, index) => ((ModeMiscCell)cell).ConfigureCell(modes[index]);
        list.ItemsSource = modes;
        return root;
    }

    private static void AddSamples(Gallery_ViewBinding view, IResourceDictionary resources)
    {
        foreach (string name in resources.Keys.OfType<string>().Order())
        {
            if (!resources.TryGetResource(name, null, out object? resource))
                continue;

            if (resource is Geometry glyph)
                Add(view.Glyphs, new Icon { Data = glyph }, name);
            else if (resource is ISolidColorBrush color)
                Add(view.Colors, new Border { Width = 24, Height = 24, Background = color }, name);
        }
    }

    private static void Add(Panel? panel, Control sample, string name)
    {
        ToolTip.SetTip(sample, name);
        panel?.Children.Add(sample);
    }
}

public sealed class Gallery_ViewBinding : UdocUIViewResource
{
    public WrapPanel? Glyphs;
    public WrapPanel? Colors;
    public TextField? SearchField;
    public ListBox? List;
}
