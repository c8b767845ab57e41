/*
 * Maps two screen identifiers to their controller types; neither may be registered already, since
 * Add throws on duplicates.
 */
using Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;

namespace Vantrel.Core;

public static partial class ScreenTables
{
    static partial void AddNetworkScreens(Dictionary<UDocUIEnum, Type> documents)
    {
        documents.Add(UDocUIEnum.NET_WORKSHOP, typeof(NetWorkshopXmlCtrl));
        documents.Add(UDocUIEnum.UGC_PANEL, typeof(UgcXmlCtrl));
    }
}
