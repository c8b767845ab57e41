namespace Vantrel.Core;

public static partial class ScreenTables
{
    private static void AddBattleScreens(Dictionary<UDocUIEnum, Type> documents, Dictionary<UIEnum, Type> canvases)
    {
        documents.Add(UDocUIEnum.CAPTURE_ZONE_PANEL, typeof(CaptureZoneXmlCtrl));
    }
}
