global using GServerCrossPlatformGameImplSharedLibs.Message;
global using GServerSharedLibs.Text;
global using Microsoft.EntityFrameworkCore;
global using Vantrel.Protocol;
