import type { Product } from "#core/db/records/product";
import { type CodedDemoItem, codedDemoRows, demoProducts } from "./demoProduct";

/** What a shop for security cameras and general goods sells. */
export const generalStoreDemoCatalog = (storeId: Product["tenantId"], stock = 0): Product[] =>
  demoProducts(
    storeId,
    generalStoreDemoRows.map(({ code: _code, ...item }) => item),
    { currentStock: stock },
  );

export const generalStoreDemoRows: readonly CodedDemoItem[] = codedDemoRows({
  "Camaras de Seguridad": [
    ["Cámara Wi-Fi interior 1080p con audio", 129, 95, "UND", "EZVIZ"],
    ["Cámara Wi-Fi exterior 3 MP a color", 219, 168, "UND", "EZVIZ"],
    ["Cámara Wi-Fi giratoria 360° 2 MP", 109, 79, "UND", "TP-LINK"],
    ["Cámara Wi-Fi exterior giratoria 4 MP", 249, 192, "UND", "IMOU"],
    ["Cámara domo 2 MP HD interior", 75, 54, "UND", "HIKVISION"],
    ["Cámara bala 2 MP HD exterior", 82, 59, "UND", "HIKVISION"],
    ["Cámara bala 5 MP HD exterior", 128, 95, "UND", "DAHUA"],
    ["Cámara domo IP 4 MP PoE", 259, 199, "UND", "HIKVISION"],
    ["Cámara bala IP 4 MP PoE", 265, 204, "UND", "DAHUA"],
    ["Cámara Wi-Fi para timbre con portero", 289, 225, "UND", "EZVIZ"],
    ["Cámara simulada con luz LED", 25, 15, "UND", "OPALUX"],
  ],
  "Grabadores y Almacenamiento": [
    ["Grabador de video en red 8 canales", 389, 305, "UND", "HIKVISION"],
    ["Grabador DVR 4 canales 1080p", 199, 152, "UND", "DAHUA"],
    ["Grabador DVR 8 canales 1080p", 289, 224, "UND", "DAHUA"],
    ["Disco duro para videovigilancia 1 TB", 239, 189, "UND", "WESTERN DIGITAL"],
    ["Disco duro para videovigilancia 2 TB", 319, 255, "UND", "SEAGATE"],
    ["Memoria microSD 64 GB clase 10", 35, 24, "UND", "KINGSTON"],
    ["Memoria microSD 128 GB clase 10", 55, 39, "UND", "KINGSTON"],
  ],
  "Instalacion CCTV y Redes": [
    ["Cable UTP categoría 5e por metro", 2.8, 1.7, "MTR", "DIXON"],
    ["Cable UTP categoría 6 rollo 100 m", 249, 192, "ROLL", "DIXON"],
    ["Conectores RJ45 paquete 100 unidades", 45, 29, "PQTE", "DIXON"],
    ["Video balun HD par", 15, 9, "UND", "HIKVISION"],
    ["Fuente de poder 12 V 2 A", 22, 14, "UND", "OPALUX"],
    ["Fuente de poder 12 V 10 A para 9 cámaras", 89, 64, "UND", "OPALUX"],
    ["Switch PoE 8 puertos", 269, 208, "UND", "TP-LINK"],
    ["Router Wi-Fi doble banda AC1200", 149, 114, "UND", "TP-LINK"],
  ],
  "Alarmas y Control de Acceso": [
    ["Kit de alarma inalámbrica con sirena", 349, 270, "BOX", "HIKVISION"],
    ["Sensor de movimiento inalámbrico", 95, 69, "UND", "HIKVISION"],
    ["Sensor magnético para puerta", 45, 30, "UND", "HIKVISION"],
    ["Sirena exterior 110 dB 12 V", 48, 33, "UND", "OPALUX"],
    ["Cerradura eléctrica de sobreponer", 185, 140, "UND", "YALE"],
    ["Lector de huella y tarjeta para acceso", 329, 254, "UND", "ZKTECO"],
  ],
  "Iluminacion y Energia": [
    ["Foco LED 9 W luz blanca E27", 7.5, 4.8, "UND", "PHILIPS"],
    ["Foco LED 12 W luz cálida E27", 9.9, 6.4, "UND", "PHILIPS"],
    ["Reflector LED 50 W exterior", 49, 34, "UND", "OPALUX"],
    ["Luz de emergencia LED recargable", 65, 46, "UND", "OPALUX"],
    ["Extensión eléctrica 5 m con 3 tomas", 28, 18.5, "UND", "TRUPER"],
    ["Pilas alcalinas AA paquete 4 unidades", 16, 10.5, "PQTE", "DURACELL"],
    ["Supresor de picos 6 tomas", 42, 29, "UND", "FORZA"],
  ],
  "Seguridad y Articulos Generales": [
    ["Candado de bronce 40 mm", 29, 19, "UND", "YALE"],
    ["Candado de acero blindado 60 mm", 59, 42, "UND", "YALE"],
    ["Cinta aislante negra 18 m", 5.5, 3.2, "UND", "3M"],
    ["Linterna LED recargable", 39, 26, "UND", "OPALUX"],
    ["Mascarillas descartables caja 50 unidades", 15, 9, "BOX", "3M"],
    ["Chaleco reflectivo de seguridad", 19, 12, "UND", "TRUPER"],
  ],
});
