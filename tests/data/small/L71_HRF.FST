REQ ID =0750108200017_00001  LOC =195/0260000       ACQUISITION DATE =19990715 
SATELLITE =LANDSAT7   SENSOR =ETM+       SENSOR MODE =NORMAL LOOK ANGLE =  1.50
                        LOCATION =196/027                                      
                                                                               
                                                                               
                                                                               
                                                                               
                                                                               
PRODUCT TYPE =ORBIT ORIENTED     PRODUCT SIZE =MULTISCENE                      
TYPE OF PROCESSING =PRECISION   RESAMPLING =8                                  
                         PIXELS PER LINE =   20 LINES PER BAND =   12/   12    
                                        REC SIZE  =      240 PIXEL SIZE = 30.00
OUTPUT BITS PER PIXEL = 8 ACQUIRED BITS PER PIXEL = 8                          
BANDS PRESENT =1                                                               
FILENAME =L71_B10.FST                                                          
                                                                               
                                                                               
                                                                               
                                                                               
REV         L7A
GAINS AND BIASES IN ASCENDING BAND NUMBER ORDER                                
                     0.7                     -6.2                              
                                                                               
                                                                               
                                                                               
                                                                               
                                                                               
                                                                               
                                                                               
                                                                               
                                                                               
                                                                               
                                                                               
                                                                               
                                                                               
                                                                               
                                                                               
                                                                               
                                                                               
               
GEOMETRIC DATA MAP PROJECTION =UTM  ELLIPSOID =WGS 84             DATUM =WGS84 
                             6378137.0                                         
                                                                               
                                                                               
                                                                               
                                                                               
  15.0                   USGS MAP ZONE =    33                                 
UL = 0090000.0000E 484500.0000N    500000.000   5400000.000                    
UR =                                                                           
LR =                                                                           
LL = 0093000.0000W 484536.0000S    500001.000   5399880.000                    
CENTER = 0090000.0000E 484500.0000N    503450.000   5397420.000     4     3    
OFFSET =   -12 ORIENTATION ANGLE =  2.50                                       
SUN ELEVATION ANGLE =51.2 SUN AZIMUTH ANGLE =147.5                             
                                                                               
                                                                               
                                                                               
                                                                               
                                                                               
               
