/*
 * Pressing the report button or the refresh button asks the lobby for the list, and the answer
 * comes back as an event that replaces the stored reports and redraws the rows. The list makes
 * rows with one method and fills them with another, so a row's Tag holds the report it currently
 * shows. The watch button reads that Tag to name the report to the lobby. The overlay closes by
 * button, by a close event, or when a room is joined.
 */
using System.Globalization;
using Avalonia.Controls;
using Avalonia.Interactivity;
using Network.Common;
using Vantrel.Core;

namespace Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;

/// <summary>The list of reported players. A reviewer has to watch the battle before he gives his verdict.</summary>
public sealed class NetworkBeReportXmlComponent : NetworkPanelXmlComponent
{
    private readonly List<IndexBeReporter> _beReporters = [];

    public override void OnActivate()
    {
        view.BeReportButton.IsVisible = !GameDataManager.isSupervisedVersion;
        view.BeReportList.MakeRow = MakeReportItem;
        view.BeReportList.BindRow = BindReportItem;
    }

    public override void AddListeners()
    {
        base.AddListeners();
        view.BeReportButton.Click += OnShowBeReport;
        view.RefreshBeReportButton.Click += OnRefresh;
        view.CloseBeReportButton.Click += OnCloseClicked;
        view.NoReportButton.Click += OnCloseClicked;
        Listen<NetworkBeReportedListEvent>(HandleBeReportedList);
        Listen<NetworkBeReportedCloseEvent>(_ => CloseBeReport());
        Listen<NetworkRoomJoinedEvent>(_ => CloseBeReport());
    }

    /// <summary>
    /// Puts a semicolon after every reason, including the last: "spam" and "insult" give
    /// "spam;insult;". No reasons give an empty text.
    /// </summary>
    internal static string DescribeReasons(IEnumerable<string> reasons) => string.Concat(reasons.Select(static reason => $"{reason};"));

    private void OnShowBeReport(object? sender, RoutedEventArgs e)
    {
        view.BeReportOverlay.IsVisible = true;
        LobbyService.SendLoggedIn(SendLobbyMessageHelper.CmdListBeReportedUser);
    }

    private void OnRefresh(object? sender, RoutedEventArgs e) => LobbyService.SendLoggedIn(SendLobbyMessageHelper.CmdListBeReportedUser);

    private void OnCloseClicked(object? sender, RoutedEventArgs e) => CloseBeReport();

    private void CloseBeReport() => view.BeReportOverlay.IsVisible = false;

    private void HandleBeReportedList(NetworkBeReportedListEvent answer)
    {
        _beReporters.Clear();
        // Rows look up their report by index in this list, so it must be filled before ShowRows is
        // called.
        _beReporters.AddRange(answer.BeReporters);
        view.NoReportButton.IsVisible = _beReporters.Count == 0;
        view.BeReportList.ShowRows(_beReporters.Count);
    }

    private Control MakeReportItem()
    {
        Control row = ctrl.GetTemplate("tpl-report-item")!.Clone();
        // The handler is attached once per row, so it reads the Tag at the click; a report
        // captured here would be outdated once the row is bound again.
        row.Part<Button>("report-watch-btn").Click += (_, _) =>
        {
            // The Id is read before the command is handed over, so a command that runs later still
            // names the clicked report.
            uint report = ((IndexBeReporter)row.Tag!).Id;
            LobbyService.SendLoggedIn(() => SendLobbyMessageHelper.CmdWatchBeReportedUser(report));
        };
        return row;
    }

    private void BindReportItem(Control row, int index)
    {
        IndexBeReporter report = _beReporters[index];
        row.Tag = report;
        Set("report-name", report.NickName);
        Set("report-reason", DescribeReasons(report.Reasons));
        Set("report-agree", report.AgreePlayerNumber.ToString(CultureInfo.InvariantCulture));
        Set("report-disagree", report.DisagreePlayerNumber.ToString(CultureInfo.InvariantCulture));

        void Set(string name, string text) => row.Part<TextBlock>(name).Text = text;
    }
}
