using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.Extensions.Configuration.EnvironmentVariables;
using Microsoft.Extensions.Configuration.Json;
using Microsoft.Extensions.Configuration.Memory;
using Microsoft.Extensions.FileProviders;
using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>Builds the server. The <c>Add…</c> methods add services, and the <c>Map…</c> methods endpoints.</summary>
public static class ServerHost
{
    /// <param name="configure">Replaces services, the clock above all, in tests.</param>
    public static async Task<WebApplication> CreateAsync(string[] args, Action<IServiceCollection>? configure = null)
    {
        WebApplicationBuilder builder = CreateBuilder(args);
        ServerSettings settings = ReadSettings(builder.Configuration);

        builder.Services.AddSingleton(TimeProvider.System);
        builder.Services.AddSingleton(Options.Create(settings));
        builder.Services.AddSingleton<LimitLog>();
        builder.Services.AddSingleton<DiskSpace>();
        builder.Services.AddServerDb(settings);
        if (settings.Role == ServerRole.All)
        {
            builder.Services.AddSingleton<DataFolderLock>();
            builder.AddWeb(settings);
            builder.Services.AddChat(builder.Configuration);
            builder.Services.AddLobby(builder.Configuration);
        }
        else
        {
            builder.Services.AddSingleton<IServer, NoWebServer>();
        }

        builder.Services.AddBattles(builder.Configuration, settings);

        // Starts after the services with UDP ports, so that only a server that has got these cleans up after the previous one.
        if (settings.Role == ServerRole.All)
            builder.Services.AddHostedService<UploadRecovery>();
        configure?.Invoke(builder.Services);

        WebApplication server = builder.Build();

        // Log it when a settings file becomes invalid while the server runs. The previous settings stay in force.
        foreach (JsonConfigurationSource file in builder.Configuration.Sources.OfType<JsonConfigurationSource>())
            file.OnLoadException = context => server.Logger.LogError("{Problem} {Detail}", context.Exception.Message, context.Exception.GetBaseException().Message);
        server.TellUnknownSettings();
        if (PrivateFile.IsOpenToOthers(settings.Data))
            server.Logger.LogWarning("Other users of this machine can open {Data}, which holds password hashes and keys. 'chmod 700' closes it.", settings.Data);
        if (settings.Role == ServerRole.All)
        {
            await server.Services.GetRequiredService<DataFolderLock>().TakeAsync();
            Samples samples = server.Services.GetRequiredService<Samples>();
            if (await ServerDb.IsNewAsync(server.Services))
                samples.Begin();
            await ServerDb.MigrateAsync(server.Services);
            await samples.PublishAsync();
            server.MapWeb();
            server.MapChat();
        }

        return server;
    }

    /// <summary>Data folder of a server with these arguments.</summary>
    public static string DataFolder(string[] args) => ReadSettings(CreateBuilder(args).Configuration).Data;

    /// <summary>Fixes the content root: the builder watches its files, so it must not be the folder where the command was given.</summary>
    private static WebApplicationBuilder CreateBuilder(string[] args)
    {
        WebApplicationBuilder builder = WebApplication.CreateBuilder(new WebApplicationOptions
        {
            Args = args,
            ApplicationName = typeof(ServerHost).Assembly.GetName().Name,
            ContentRootPath = AppContext.BaseDirectory
        });
        IList<IConfigurationSource> sources = builder.Configuration.Sources;
        sources[sources.IndexOf(sources.Last(static source => source is EnvironmentVariablesConfigurationSource { Prefix: null or "" }))] = new ServerEnvironment();
        return builder;
    }

    private static ServerSettings ReadSettings(ConfigurationManager configuration)
    {
        var settings = new ServerSettings();
        configuration.Bind(settings);
        string former = settings.Data;
        if (former.Length == 0)
        {
            former = "tarnhold-server";
            settings.Data = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify), former);
        }
        settings.Data = Path.GetFullPath(settings.Data);
        FindMoved(former, settings.Data);
        PrivateFile.CreateFolder(settings.Data);

        // These settings have the lowest priority, below environment and command line. Requests are not logged, as some have secrets in their
        // address; nor are errors at the start, which the caller gets.
        string data = settings.Data;
        configuration.Sources.Insert(0,
            new JsonConfigurationSource { FileProvider = new PhysicalFileProvider(data), Path = "appsettings.json", Optional = true, ReloadOnChange = true });
        configuration.Sources.Insert(0, new MemoryConfigurationSource
        {
            InitialData =
            [
                new("Logging:LogLevel:Microsoft", "Warning"),
                new("Logging:LogLevel:Microsoft.AspNetCore.DataProtection", "Error"),
                new("Logging:LogLevel:Microsoft.Extensions.Hosting.Internal.Host", "Critical"),
                new("Logging:Console:FormatterName", "simple"),
                new("Logging:Console:FormatterOptions:TimestampFormat", "yyyy-MM-dd HH:mm:ss ")
            ]
        });
        configuration.Bind(settings);
        settings.Data = data;
        return settings;
    }

    /// <summary>Whether the folder holds a server's data.</summary>
    internal static bool HoldsData(string folder) => File.Exists(Path.Combine(folder, BattleKeys.FileName));

    /// <summary>
    /// Refuses to start if the data is still where older versions kept it and not at its new place: an empty server would begin, and all
    /// accounts would seem to be lost. "dotnet run" once started servers in the project's folder, to which relative paths led. Without a
    /// folder for the user's programs, the data went to the current folder.
    /// </summary>
    /// <param name="former">The folder as older versions read it from the setting.</param>
    private static void FindMoved(string former, string folder)
    {
        string[] starts = AppContext.GetData("Tarnhold.Project") is string project ? [Environment.CurrentDirectory, project] : [Environment.CurrentDirectory];
        if (!HoldsData(folder) && starts.Select(start => Path.GetFullPath(former, start)).FirstOrDefault(HoldsData) is { } place)
            throw new InvalidOperationException(
                $"This server's data is in {place}, because older versions looked for it there. Move it to {folder}, or start the server with --Data {place}");
    }
}
