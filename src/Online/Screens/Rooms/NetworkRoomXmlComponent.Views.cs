/*
 * Fills the rows of the room list and the overlay with one room's details. The list calls
 * MakeRoomItem to create a row and BindRoomItem to fill it with an entry of _filterRoomList, so
 * click handlers take their room from the row's Tag. A click on a row leads to ShowRoomDetail,
 * which needs PrepareDetails to have run. Both views share Write for their texts and
 * _mapThumbBinder for map pictures, while _vehicleThumbBinder serves only the detail cards.
 */
using Avalonia.Controls;
using Avalonia.Media;
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;

// The row of a room in the list, and its details.
public sealed partial class NetworkRoomXmlComponent
{
    private const string MissingClass = "np-missing";

    /// <summary>Maximum number of vehicles shown in a row. For the others, only their number is shown.</summary>
    private const int MaxTagsShown = 8;

    /// <summary>Maximum number of vehicles in a room's details. Strangers' rooms may name thousands.</summary>
    private const int MaxCardsShown = 200;

    private readonly VehicleThumbnailBinder _vehicleThumbBinder = new();
    private Control _detailOverlay = null!;
    private IndexOneRoom? _selectedRoom;

    /// <summary>
    /// Finds each label by prefix plus part: a row passes "map" for "room-map", while the details
    /// pass "map-name" for "room-detail-map-name".
    /// </summary>
    private static void Write(Control parent, string prefix, string mapPart, string countPart, IndexOneRoom room, OneRoomClientInfo info)
    {
        Set("name", $"#{room.RoomUid}  {NameOf(room)}");
        Set("desc", room.RoomInfo?.RoomDescription);
        Set("mode", LocalizationManager.Get($"{room.BattleMode}"));
        Set("damage", LocalizationManager.Get($"{room.DamageMode.ToQuelt()}"));
        Set("rank", info.RankText);
        Set(countPart, $"{room.PlayerNumber}/{room.MaxPlayerNumber}");
        // The class is set both ways, because a reused row may still carry it from its previous
        // room.
        Set(mapPart, info.mapDisplayName).Classes.Set(MissingClass, !info.isMapInstalled);

        TextBlock Set(string part, string? text)
        {
            TextBlock label = parent.Part<TextBlock>(prefix + part);
            label.Text = text;
            // Labels without text are hidden, for example the rank when all vehicles of the room
            // are missing.
            label.IsVisible = !string.IsNullOrWhiteSpace(text);
            return label;
        }
    }

    private Control MakeRoomItem()
    {
        Control row = ctrl.GetTemplate("tpl-room-item")!.Clone();
        // Reads the Tag at the click, not now: the row has no room yet, and may later be given
        // different ones.
        row.Part<Button>("room-join-btn").Click += (_, _) => OnConnectRoom((IndexOneRoom)row.Tag!);
        UDocUIUtil.OnClick(row, () => ShowRoomDetail((IndexOneRoom)row.Tag!));
        return row;
    }

    private void BindRoomItem(Control row, int index)
    {
        (IndexOneRoom room, OneRoomClientInfo info) = _filterRoomList[index];
        row.Tag = room;
        Write(row, "room-", "map", "count", room, info);
        _mapThumbBinder.Load(UDocUIUtil.FindElement<Icon>(row, "room-thumbnail"), info.installedMapData, index);
        // The cast avoids integer division: 3 of 8 players give 0.375 instead of 0. A maximum of 0
        // gives an empty bar instead of a division by zero.
        row.Part<Bar>("room-count-bar-fill").Value = room.MaxPlayerNumber == 0 ? 0 : (double)room.PlayerNumber / room.MaxPlayerNumber;
        row.Part<Control>("room-lock").IsVisible = room.HasPassword;

        Panel tags = row.Part<Panel>("room-vehicles");
        tags.Children.Clear();
        foreach (VehicleMiscInfo vehicle in room.VehicleInfos.Take(MaxTagsShown))
        {
            // If the GUID is not installed, the tag shows the name that was sent with the room.
            VehicleInfo? known = VehicleInfoManager.Instance.GetVehicleInfoByGuid(vehicle.Guid, checkKey: true);
            AddTag(known?.GetDisplayName() ?? vehicle.DefaultDisplayName, OneRoomClientInfo.IsMissing(vehicle, known));
        }

        // With 11 vehicles, 8 tags are followed by "+3".
        if (room.VehicleInfos.Count > MaxTagsShown)
            AddTag($"+{room.VehicleInfos.Count - MaxTagsShown}", isMissing: false);

        void AddTag(string text, bool isMissing)
        {
            var tag = new TextBlock { Text = text, TextTrimming = TextTrimming.CharacterEllipsis };
            tag.Classes.Add("np-room-vehicle-tag");
            tag.Classes.Set(MissingClass, isMissing);
            tags.Children.Add(tag);
        }
    }

    private void PrepareDetails()
    {
        _detailOverlay = view.RoomOverlay.Part<Control>("room-detail-overlay");
        view.RoomOverlay.Part<Button>("room-detail-close").Click += (_, _) => CloseRoomDetail();
        view.RoomOverlay.Part<Button>("room-detail-join").Click += (_, _) =>
        {
            // Keep the room in a local, since CloseRoomDetail sets _selectedRoom to null before
            // OnConnectRoom needs it.
            IndexOneRoom room = _selectedRoom!;
            CloseRoomDetail();
            OnConnectRoom(room);
        };
    }

    internal void ShowRoomDetail(IndexOneRoom room)
    {
        var info = new OneRoomClientInfo(room);
        _selectedRoom = room;
        Write(_detailOverlay, "room-detail-", "map-name", "player", room, info);
        _mapThumbBinder.Load(view.RoomOverlay.Part<Icon>("room-detail-map"), info.installedMapData, order: 0);

        Panel cards = view.RoomOverlay.Part<Panel>("room-detail-vehicles");
        _vehicleThumbBinder.DisposeAll();
        cards.Children.Clear();
        foreach (VehicleMiscInfo vehicle in room.VehicleInfos.Take(MaxCardsShown))
        {
            Control card = ctrl.GetTemplate("tpl-vehicle-card")!.CloneInto(cards);
            VehicleInfo? known = VehicleInfoManager.Instance.GetVehicleInfoByGuid(vehicle.Guid, checkKey: true);
            card.Classes.Set(MissingClass, OneRoomClientInfo.IsMissing(vehicle, known));
            if (known is not null)
            {
                // The count already includes the new card, so the cards get 1, 2, 3 and so on,
                // after the map's 0.
                _vehicleThumbBinder.BindCard(card, known, cards.Children.Count);
                VehicleCardHelper.ShowFlag(card.Part<Icon>("flag"), known);
            }
            else
            {
                // Without an installed vehicle, only the room's own data is available; its rank is
                // clamped to the valid range before it is turned into a Roman numeral.
                VehicleCardHelper.BindBase(card, Math.Clamp(vehicle.Rank, VehicleInfoManager.MinRank, VehicleInfoManager.MaxRank).ToRomanDisplay(), vehicle.DefaultDisplayName);
            }
        }

        _detailOverlay.IsVisible = true;
    }

    private void CloseRoomDetail()
    {
        _detailOverlay.IsVisible = false;
        _selectedRoom = null;
        // Reset only the details' icon: the rows of the list use the same binder.
        _mapThumbBinder.Reset(view.RoomOverlay.Part<Icon>("room-detail-map"));
        _vehicleThumbBinder.DisposeAll();
    }
}
