/*
 * Runs the game against files that each test writes into a temporary mod folder: camouflage
 * patterns, masks, decals, sights and skins, some of them broken on purpose. Put writes such a
 * file, Png supplies a tiny picture that is easy to recognise, and Export plays a player's export
 * of the vehicle's textures through the camouflage panel. Files that the game reads at its start
 * have to be written before GarageVisit.Begin. Tests tell a skin from the vehicle's own texture by
 * its width of 2 pixels, and a camouflage pattern by the shader keyword on the hull.
 */
using System.Numerics;
using SkiaSharp;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.UI.Framework;
using Xunit;
using Season = Vantrel.Core.MapData.Season;
using Skins = Vantrel.Core.VehicleCustomTextureManager;

namespace Vantrel.Tests.Garage;

/// <summary>Images, sights and skins that players put into their mod folder.</summary>
public sealed class PlayerFileTests : IDisposable
{
    /// <summary>
    /// The texture slot that the tests read and replace to see which paint a material wears.
    /// </summary>
    private static readonly ShaderProperty BaseMap = ShaderProperty.Id("_BaseMap");

    /// <summary>
    /// xUnit creates a new instance of the class for each test case, so no case sees the files of
    /// another. Within one test the home outlives several games, which is what makes a restart
    /// possible.
    /// </summary>
    private readonly OwnHome _home = new();

    public void Dispose() => _home.Dispose();

    /// <summary>
    /// A usable number in the name is multiplied by the default tiling of 6, so 2.5 gives 15.
    /// Without a number, or with NaN, the tiling stays 6. The season is found in either case of its
    /// first letter.
    /// </summary>
    [Theory]
    [InlineData("woodland_summer.png", Season.Summer, 6)]
    [InlineData("snow_2.5_Winter.jpg", Season.Winter, 15)]
    [InlineData("plain.png", Season.Universal, 6)]
    [InlineData("odd_NaN_spring.png", Season.Spring, 6)]
    public void The_name_of_a_pattern_tells_its_season_and_tiling(string file, Season season, float tiling)
    {
        CamouflageData pattern = CamouflageTextureFilesLoader.Describe(file);
        Assert.Equal((file, season, tiling), (pattern.Name, pattern.season, pattern.uvScale.X));
    }

    [Fact]
    public async Task Broken_files_are_logged_when_they_are_read_and_keep_no_good_one_out()
    {
        Put("User Sights/a-note.txt", "Remember the milk."u8);
        Put("User Sights/mine.json", """{"guid": null, "lines": null}"""u8);
        // Cut after 45 bytes, the file still has its PNG signature and header, 33 bytes together,
        // but not the whole picture. Such a file can look like an image until somebody decodes it.
        Put("Camouflage Textures/cut.png", Png().AsSpan(0, 45));
        Put("Camouflage Textures/woodland_summer.png", Png());
        Put("Decal Texture/heart.png", Png());
        Put("Mask Textures/grey.tga", [0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 1, 0, 24, 0, 100, 100, 100]);
        Put("skins/nameless/skin_schema.json", """{"vehicleName": "Tank"}"""u8);
        Put("skins/named/skin_schema.json", """{"vehicleName": "Tank", "skinName": "Mine"}"""u8);

        using HeadlessGame game = GarageVisit.Begin();
        // Exactly these two errors, in this order, are expected at the start. The cut pattern must
        // not be among them, because patterns are decoded only later, when the panel needs them.
        Assert.Collection(game.Errors, static error => Assert.Contains("a-note.txt", error), static error => Assert.Contains("nameless", error));
        Assert.False(GarageWork.Vehicle.Paint().HasKeyword("_KEYWORD_ENABLE_CAMO"));
        // Single also proves that the skin without a name was not registered beside the good one.
        Assert.Equal("Mine", Assert.Single(Skins.Instance.GetRegisteredSkins("Tank")).skinName);
        Assert.Contains(UserSightDataManager.Instance.UserSightDataList, static sight => sight.GetDisplayName() == "mine");
        Assert.NotNull(await game.RunUntilCompleted(VehicleDecalDataManager.Instance.AsyncGetDecalTexture("heart.png")));
        Assert.Equal(100, (await game.RunUntilCompleted(MaskTextureManager.Instance.AsyncLoadMaskTexture("grey.tga")))!.Levels[0][3]);

        var paint = game.Open<CamouflagePanel_ViewBinding>("camouflage", UDocUIEnum.CAMOUFLAGE_PANEL);
        // Opening the panel is what makes the game read the cut picture and log it. The good
        // pattern must then still be listed and work.
        game.RunUntil(() => game.Errors.Any(static error => error.Contains("cut.png")), atMostSeconds: 10);
        game.Click(paint.SummerButton);
        game.ScrollAndClick(paint.CamoGrid.Tagged("woodland_summer.png"));
        // The keyword was off at the start, so its appearance shows that the chosen pattern
        // reached the hull.
        game.RunUntil(() => GarageWork.Vehicle.Paint().HasKeyword("_KEYWORD_ENABLE_CAMO"), atMostSeconds: 10);
    }

    [Fact]
    public void A_skin_that_was_painted_over_is_worn_upright_after_a_restart_by_the_player_alone()
    {
        // The block disposes the first game before the second begins, so what the second one knows
        // about the skin must come from the files in the home.
        using (HeadlessGame game = GarageVisit.Begin())
        {
            // The quotes and the question mark are not allowed in Windows file names, so the
            // export has to turn this name into a valid folder name, which is checked below.
            Export(game, "Mine, or \"yours\"?");
            // A finished export selects the new skin for the vehicle, so a selection that is no
            // longer empty marks its end.
            game.RunUntil(() => Skins.GetSelectedLocalCustomTexture(GarageWork.Vehicle.VehicleName).Length > 0, atMostSeconds: 10);
            string file = Path.Combine(Skins.GetSelectedLocalCustomTexture(GarageWork.Vehicle.VehicleName), "paint.png");
            Assert.True(PortableName.IsValid(Path.GetFileName(Path.GetDirectoryName(file)!)));
            // Red at one corner and blue at the opposite one rule out a picture that was flipped
            // or turned on export.
            using (SKBitmap written = SKBitmap.Decode(file))
                Assert.Equal((SKColors.Red, SKColors.Blue), (written.GetPixel(0, 0), written.GetPixel(1, 1)));
            game.Click(game.View<GameDialog_ViewBinding>().ConfirmButton);

            // The existing file may hold days of work when the player exports a new one of the same name.
            Put(Path.GetRelativePath(_home.Mods.FullName, file), "days of work"u8);
            Export(game, "Mine, or \"yours\"?");
            // The localized text has a placeholder, so only the part before its first brace can be
            // compared.
            Assert.StartsWith(LocalizationManager.Get("OverrideSaveFile").Split('{')[0], game.View<GameDialog_ViewBinding>().MessageLabel.Text);
            game.Click(game.View<GameDialog_ViewBinding>().CancelButton);
            // Gives an export that went on in spite of the cancel the time to overwrite the file,
            // so that the next assert would notice.
            game.Run(1);
            Assert.Equal("days of work", File.ReadAllText(file));
            // Replaces the text with a real picture, since the next game has to load this file as
            // the skin.
            Put(Path.GetRelativePath(_home.Mods.FullName, file), Png());
            game.Press(Key.Escape);
        }

        using HeadlessGame next = GarageVisit.Begin();
        BaseInitSystem tank = GarageWork.Vehicle;
        next.RunUntil(() => tank.Paint().GetTexture(BaseMap)!.Width == 2, atMostSeconds: 10);
        // Equal bytes mean equal order of the rows: the skin is worn as an image reader sees it,
        // not upside down.
        Assert.Equal(ImageFile.Read(Png()).Levels[0], tank.Paint().GetTexture(BaseMap)!.Levels[0]);

        // A camouflage pattern still applies to the paint that the skin has changed.
        next.ScrollAndClick(next.Open<CamouflagePanel_ViewBinding>("camouflage", UDocUIEnum.CAMOUFLAGE_PANEL).CamoGrid.Tagged("Splinter"));
        Assert.Equal((true, 2), (tank.Paint().HasKeyword("_KEYWORD_ENABLE_CAMO"), tank.Paint().GetTexture(BaseMap)!.Width));

        // The bot is of the same vehicle type, so it would show the player's skin if skins were
        // applied by type or through a shared material.
        VehicleInitSystem bot = CreateVehicleUtility.CreateTankBot(tank.VehicleInfo!, tank.GetPosition() + new Vector3(6, 0, 0), tank.GetRotation(), TeamManager.Team.blue, isIdle: true);
        next.RunUntil(() => bot.IsLoaded, atMostSeconds: 10);
        next.Run(0.2f);
        Assert.NotEqual(2, bot.Paint().GetTexture(BaseMap)!.Width);
        Assert.Empty(next.Errors);
    }

    [Fact]
    public async Task A_built_vehicle_with_a_skin_takes_patterns_and_new_states_of_the_skin()
    {
        using HeadlessGame game = GarageVisit.Begin();
        BaseInitSystem tank = game.Show(VehicleInfoManager.Instance.GetVehicleInfoByName("Mongrel", checkKey: true)!.GetLoadGUID());
        // Taken before the skin is put on, as the state to which the vehicle must return at the
        // end.
        Texture?[] own = Shown();
        Put("skin/paint.png", Png());
        string folder = Path.Combine(_home.Mods.FullName, "skin");
        Skins.SelectLocalCustomTexture(tank.ChoiceKey, folder);
        await game.RunUntilCompleted(tank.ApplyLocalCustomTexture(folder));
        TextureRef.Ref place = tank.GetSkinSlots()[0].refs[0];
        // Looks the material up anew on each call, so that the asserts see a material that was
        // exchanged in the meantime.
        Material Paint() => place.meshRenderer!.Materials[place.materialId];

        var view = game.Open<CamouflagePanel_ViewBinding>("camouflage", UDocUIEnum.CAMOUFLAGE_PANEL);
        game.ScrollAndClick(view.CamoGrid.Tagged("Splinter"));
        Texture first = Paint().GetTexture(BaseMap)!;
        Assert.Equal((true, 2), (Paint().HasKeyword("_KEYWORD_ENABLE_CAMO"), first.Width));

        game.ScrollAndClick(view.SyncFolderButton);
        // The old texture object was kept in order to see it released. The next assert then makes
        // sure that a living one of the same size has taken its place, not the released one.
        game.RunUntil(() => first.IsGone, atMostSeconds: 10);
        Assert.Equal((false, 2), (Paint().GetTexture(BaseMap)!.IsGone, Paint().GetTexture(BaseMap)!.Width));

        // A skin without this texture must not keep the previous skin's, even where several parts share a material.
        await game.RunUntilCompleted(tank.ApplyLocalCustomTexture(Path.Combine(_home.Mods.FullName, "another")));
        // The folder "another" was never created, so no slot finds a texture there and each must
        // show its own again. The arrays are compared place by place.
        Assert.Equal(own, Shown());
        Assert.Empty(game.Errors);

        Texture?[] Shown() => [.. tank.GetSkinSlots().SelectMany(static slot => slot.refs).Select(static place => place.meshRenderer!.Materials[place.materialId].GetTexture(BaseMap))];
    }

    /// <summary>
    /// The first name is refused for what it is; the second is a valid name that fails only when
    /// the folder is to be created.
    /// </summary>
    [Theory]
    [InlineData("../x", "SkinNameRefused")]
    [InlineData("Blocked", "SkinExportFailed")]
    public void An_export_that_cannot_be_made_says_why_and_leaves_nothing(string name, string message)
    {
        using HeadlessGame game = GarageVisit.Begin();
        string vehicle = GarageWork.Vehicle.VehicleName;

        // A file in place of the folder also stops an administrator, unlike permissions.
        Put($"Export Textures/{vehicle}/Blocked", []);
        Export(game, name);
        game.RunUntil(() => game.Errors.Count > 0, atMostSeconds: 10);
        // The dialog may follow the logged error by some frames.
        game.Run(0.1f);

        Assert.StartsWith(LocalizationManager.Get(message).Split('{')[0], game.View<GameDialog_ViewBinding>().MessageLabel.Text);
        // The blocking file is written in both cases and must be the only one left.
        Assert.Equal([$"{vehicle}/Blocked"], _home.FilesIn("Export Textures"));
        Assert.Equal(("", 0), (Skins.GetSelectedLocalCustomTexture(vehicle), Skins.Instance.GetRegisteredSkins(vehicle).Count));
    }

    [Theory]
    [InlineData("../paint.png", "Tank")]
    [InlineData("..\\paint.png", "Tank")]
    [InlineData("paint.png", "..")]
    public async Task Names_that_come_from_a_package_lead_no_export_out_of_its_folder(string textureName, string vehicleName)
    {
        using HeadlessGame game = GarageVisit.Begin();
        // Borrows the places of a loaded vehicle, so that only the names can be the cause of a
        // refusal.
        TextureRef[] slots = [new() { textureName = textureName, refs = GarageWork.Vehicle.GetSkinSlots()[0].refs }];

        Assert.Equal("", await game.RunUntilCompleted(Skins.Instance.ExportTexture(new VehicleInfo { vehicleName = vehicleName }, "Mine", slots)));
        Assert.Contains("is no name of a single file", Assert.Single(game.Errors));
        // An export goes to a folder for the vehicle and one for the skin, so a single step up
        // still ends inside the mod folder, and a search through all of it would find a stray
        // picture.
        Assert.Empty(_home.Mods.EnumerateFiles("*.png", SearchOption.AllDirectories));
    }

    /// <summary>An image that is blue, with a red corner at the upper left.</summary>
    private static byte[] Png()
    {
        // PNG keeps colours exactly, which the comparisons of pixels and bytes rely on.
        using var picture = new SKBitmap(2, 2);
        picture.Erase(SKColors.Blue);
        picture.SetPixel(0, 0, SKColors.Red);
        using SKData file = picture.Encode(SKEncodedImageFormat.Png, 100);
        // Copies the bytes, since the encoded data is released on return.
        return file.ToArray();
    }

    /// <summary>The vehicle gets a plain texture first: without a GPU, its own cannot be decompressed.</summary>
    private static void Export(HeadlessGame game, string name)
    {
        Texture picture = ImageFile.Read(Png());
        foreach (TextureRef.Ref place in GarageWork.Vehicle.GetSkinSlots().SelectMany(static slot => slot.refs))
        {
            var plain = new Material(place.meshRenderer!.Materials[place.materialId]);
            plain.Set(BaseMap, picture);
            // Only the material at this index is exchanged, for a copy, in a new list. Changing
            // the existing material would also repaint others that share it.
            place.meshRenderer.Materials = [.. place.meshRenderer.Materials.Select((material, id) => id == place.materialId ? plain : material)];
        }

        game.ScrollAndClick(game.Open<CamouflagePanel_ViewBinding>("camouflage", UDocUIEnum.CAMOUFLAGE_PANEL).ExportTexButton);
        game.View<GameDialog_ViewBinding>().InputField.Value = name;
        // Only starts the export. Callers wait for its outcome themselves: a selected skin, a
        // question about overwriting or an error.
        game.Click(game.View<GameDialog_ViewBinding>().ConfirmButton);
    }

    /// <summary>
    /// Takes a path relative to the mod folder, creates missing folders and overwrites an existing
    /// file.
    /// </summary>
    private void Put(string path, ReadOnlySpan<byte> content)
    {
        var file = new FileInfo(Path.Combine(_home.Mods.FullName, path));
        file.Directory!.Create();
        File.WriteAllBytes(file.FullName, content);
    }
}
