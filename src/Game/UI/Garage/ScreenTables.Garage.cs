namespace Vantrel.Core;

public static partial class ScreenTables
{
    /// <summary>Lists, crew and mods.</summary>
    private static void AddGarageScreens(Dictionary<UDocUIEnum, Type> documents, Dictionary<UIEnum, Type> canvases)
    {
        canvases.Add(UIEnum.GARAGE_CONFIG_UI, typeof(GarageConfigUICtrl));
    }
}
