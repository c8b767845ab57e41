/*
 * Changes the looks of the garage's vehicle through the game's own panels, and keeps pictures of
 * paint, an exported skin, sights, gun marks and decals. Each Show method is a step of the tour:
 * it opens its panel, works it with Press for buttons and Click for other elements, and leaves the
 * garage ready for the next. ShowSkin also goes through files: it exports the textures, lets
 * PaintLetters mark them and loads them again. The waits between actions matter, since panels and
 * vehicles load over several frames.
 */
using System.Numerics;
using Avalonia.Controls;
using SkiaSharp;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.Screens;

// Pictures of paint, skins, sights, decals and marks.
internal sealed partial class EditorPictures
{
    private static void Pick(string pattern) => VtrEventManager.DispatchEvent(new CamouflagePickEvent { CamoProxy = CamouflageManager.Instance.GetCamoByName(pattern) });

    /// <summary>Clicks with the mouse, for elements that are not buttons.</summary>
    private static async Task Click(Control element)
    {
        // The position is computed only after two drawn frames, so that an element which has just
        // appeared has been laid out.
        await Frame.Drawn();
        await Frame.Drawn();
        UiHost ui = UiHost.Of(element)!;
        // Goes from the element's own centre to the root and then to the screen. The element must
        // be attached under that root, otherwise TranslatePoint gives null and Value throws.
        Vector2 at = ui.ToScreen(Avalonia.VisualExtensions.TranslatePoint(element, new Avalonia.Rect(element.Bounds.Size).Center, ui.Root)!.Value);
        // The move comes first, so that the pointer is already over the element when the button
        // goes down.
        foreach (InputEventKind kind in (InputEventKind[])[InputEventKind.MouseMove, InputEventKind.MouseDown, InputEventKind.MouseUp])
            SceneHost.Current.Service<InputDevices>().Queue(new InputEvent(kind) { Position = at });
        await Frame.Drawn();
    }

    /// <summary>Fills a picture with red letters F, upright in the file, which show whether a texture is mirrored or turned.</summary>
    private static void PaintLetters(string file)
    {
        using SKBitmap picture = SKBitmap.Decode(file);
        // The canvas draws straight into the bitmap's pixels, so encoding the bitmap later
        // includes the letters.
        using var canvas = new SKCanvas(picture);
        using var red = new SKPaint { Color = SKColors.Red, IsStroke = true, StrokeWidth = 3 };
        using SKPath letter = SKPath.ParseSvgPathData("M20,6H8V28M8,16H17");
        // Lays 32 by 32 tiles of 32 pixels, which covers 1024 by 1024: i = 33 lands at (32, 32).
        // Tiles beyond a smaller picture are clipped, and a larger one is lettered only in its top
        // left part.
        for (int i = 0; i < 32 * 32; i++)
        {
            canvas.SetMatrix(SKMatrix.CreateTranslation(i % 32 * 32, i / 32 * 32));
            canvas.DrawPath(letter, red);
        }

        using SKData png = picture.Encode(SKEncodedImageFormat.Png, 100);
        File.WriteAllBytes(file, png.ToArray());
    }

    private async Task ShowPaint()
    {
        var view = await Open<CamouflagePanel_ViewBinding>("camouflage", UDocUIEnum.CAMOUFLAGE_PANEL);
        // The season is pressed before the pattern is picked, so that each pattern goes to its own
        // season. Spring comes last and stays chosen for the mask and colour below.
        foreach ((Button season, string pattern) in ((Button, string)[])[(view.WinterButton, "Birch"), (view.SummerButton, "Pebble"), (view.SpringButton, "Splinter")])
        {
            Press(season);
            Pick(pattern);
            view.IntensitySlider.Value = 1;
            await Keep($"paint-{pattern}");
        }

        await Click(view.MaskList.Children[^1]);
        Press(view.PatternGreenButton);
        await Keep("paint-colour");
        ExitEvent.Instance.Invoke(new ExitContext());
        Press(view.ClearMaskButton);
        Press(view.CloseButton);
    }

    private async Task ShowSkin()
    {
        // Impossible without a graphics device, from which the paint is read back.
        if (IsFlat)
            return;

        BaseInitSystem tank = GarageWork.Vehicle;
        // No pattern is passed, so that paint from an earlier step does not get into the pictures
        // compared here.
        tank.ApplyCamo(MapData.Season.Spring, null, 0, "", 0, null);
        await Keep("skin-factory");
        // The exported files are first applied unchanged. That picture should match the factory
        // one, so a difference points to the export or the loading and not to the letters.
        string folder = await VehicleCustomTextureManager.Instance.ExportTexture(tank.VehicleInfo!, "Letters", tank.GetSkinSlots());
        GameDialog.Hide();
        await tank.ApplyLocalCustomTexture(folder);
        await Keep("skin-untouched");

        Array.ForEach(Directory.GetFiles(folder, "*.png"), PaintLetters);
        // The folder has been loaded once already; without this, the cached textures could be
        // shown instead of the rewritten files.
        VehicleCustomTextureManager.Instance.InvalidateTextureCache(folder);
        await tank.ApplyLocalCustomTexture(folder);
        await Keep("skin-letters");
        Orbit.x += 180;
        await Frame.Delay(2);
        await Keep("skin-letters-behind");
        // Loading the vehicle afresh drops the lettered skin, so that later steps do not start
        // with it.
        GarageManager.Instance.ReloadVehicle();
        await Until(() => GarageWork.Vehicle is { IsLoaded: true });
        await Frame.Delay(2);
    }

    private async Task ShowSights()
    {
        Control screen = (await Open<GaragePanel_ViewBinding>("sight", UDocUIEnum.GARAGE_PANEL)).root;
        // Going backwards ends on the first entry, which is then the sight left chosen.
        foreach (Control item in screen.Part<Panel>("sight-picker-list").Children.Reverse())
        {
            await Click(item);
            // Avoids a doubled prefix and a loose dash: a tag "sight-x" gives "sight-x", and an
            // empty tag gives "sight".
            await Keep($"sight-{item.Tag}".Replace("sight-sight", "sight").TrimEnd('-'));
        }

        ExitEvent.Instance.Invoke(new ExitContext());
    }

    private async Task ShowDecals()
    {
        // This flag is shared by the whole game, so it is set only around the gun mark panel and
        // cleared before the decal editor opens.
        GameDataManager.isEditor = true;
        var marks = await Open<GunMarkPanel_ViewBinding>("gun_mark", UDocUIEnum.GUN_MARK_PANEL);
        await Click(marks.MarkRow.Children[^1]);
        await Keep("gun-mark");
        Press(marks.CloseButton);
        GameDataManager.isEditor = false;

        var view = await Open<DecalPanel_ViewBinding>("decal", UDocUIEnum.DECAL_PANEL);
        // Asked for only after the panel has opened, because the decal mode runs along with it.
        GameModeManager.Instance.TryGetGameMode(out DecalGameMode? editor);
        Press(view.DecalList.Part<Button>("group-more"));
        Orbit.x -= 25;
        await Frame.Delay(2);
        (string Name, Vector3 At, float Size)[] decals =
            [("shark", new(0, 1.45f, 1.4f), 0.9f), (FlagDecalSource.DECAL_PREFIX + FlagManager.Instance.GetFlags()[2].guid, new(0, 1.5f, -0.6f), 0.6f), ("wolf", new(0, 2.3f, -0.2f), 0.55f)];
        foreach ((int slot, (string name, Vector3 at, float size)) in decals.Index())
        {
            // The slot is chosen before the decal is added, and ScaleDecal then addresses the same
            // slot by its number.
            editor!.decalSlotIndex.Set(slot);
            VehicleDecalDataManager.Instance.TryGetTextureInfo(name, out DecalTextureInfo? decal);
            await editor.AsyncAddDecal(new DecalPickInfo(decal!));
            editor.ScaleDecal(slot, 0, size, uniform: true);
            // The ray keeps the point's height and depth and comes in from X = -8, so it meets the
            // vehicle's side: the shark's runs from (-8, 1.45, 1.4) to (0, 1.45, 1.4).
            GarageWork.Part<DecalInteractXmlComponent>().PlaceAlong(GarageWork.RayAt(editor.Vehicle, at with { X = -8 }, at));
        }

        // The three decals fill slots 0 to 2, so the stowage item goes into slot 3.
        editor!.decalSlotIndex.Set(decals.Length);
        // Single throws unless exactly one item has this name.
        await editor.AsyncAddDecal(new DecalPickInfo(null, DIYDataManager.Instance.datas.OfType<DIYItemData>().Single(static item => item.Name == "item-stowage")));
        // This ray falls straight down from height 5, to set the item on top of the vehicle's rear
        // rather than on its side.
        GarageWork.Part<DecalInteractXmlComponent>().PlaceAlong(GarageWork.RayAt(editor.Vehicle, new Vector3(0, 5, -2.6f), new Vector3(0, 1, -2.6f)));
        Press(view.ScaleButton);
        await Frame.Delay(1);
        await Keep("decal-editor");
        Press(view.CloseButton);
        await Until(() => GarageManager.Instance.GetVehicle() is { IsLoaded: true });
        await Frame.Delay(2);
        await Keep("dressed");
    }
}
